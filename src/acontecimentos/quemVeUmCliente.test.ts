/*
 * Collects what a dozen parts of the program say about a person who came with no allocation, or
 * about a post that did not come, and checks the wording against what the viewer is allowed to
 * see. The signed-in actor is shared session state: entrar replaces it, and the texts are then
 * produced without receiving it as an argument. That is why oQueSeDiz is a function, called after
 * entrar in each case; computed once at load, its texts would not follow the permissions.
 */
import { expect, test } from 'vitest'
import { agruparPorPosto } from '@/beneficios/central/mes/linhas'
import type { LinhaDaCentral } from '@/beneficios/central/mes/pendencias'
import { nomeDoPosto } from '@/beneficios/contaCorrente/realizado'
import { semPostoNaFicha } from '@/cadastro/ficha/lotacaoOuUltima'
import { montarPessoasDaLista } from '@/cadastro/lista/pessoasDaLista'
import type { Funcionario } from '@/cadastro/tipos'
import { gruposDaEquipe, semPostoFixo } from '@/escalas/agenda/equipeParaEscalar'
import { semLotacao } from '@/escalas/jornada/semPosto'
import { AGRUPAMENTOS } from '@/folha/previa/lista/recorte'
import { turnosAbertos } from '@/ponto/conferir/presenca/turnosAbertos'
import { notasDaEscala } from '@/ponto/corrigir/notasDaEscala'
import { montarFolhasManuais } from '@/ponto/folhaManual/montarFolhas'
import { pessoasDaFolhaManual } from '@/ponto/folhaManual/quemTemFolha'
import type { FrequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { textoDeForaDoLote } from '@/ponto/lotes/presenca/foraDoLote'
import { ligarAtor } from '@/sessao/atual'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import type { Permissoes } from '@/sessao/tipos'

/*
 * A mesma pessoa, de quem não veio lotação nenhuma: está na reserva técnica para quem vê todos os postos, e trabalha noutro para quem
 * só vê os de um cliente. O que cada sala diz dela, e de um posto que não veio.
 */

const HOJE = '2026-11-30'
const ANA: Funcionario = { id: 'ana', nome: 'Ana', admissao: '2020-01-02' }
const NADA = { escalas: [], postos: [], clientes: [] }

/**
 * The text wanted is the first notice returned beside the sheets, for a person who is eligible but
 * has no allocation, shift or post in the records.
 */
function naFolhaManual() {
  const periodo = { de: '2026-11-01', ate: HOJE }
  const { elegiveis: pessoas } = pessoasDaFolhaManual({ ...NADA, ...periodo, funcionarios: [ANA] })
  const registros = { escalas: [], ocorrencias: [], ferias: [], turnos: [] }
  const pedido = { ...registros, pessoas, periodo, postos: [], empresas: [], hoje: HOJE, emitidoEm: HOJE }
  return montarFolhasManuais(pedido).avisos[0]?.texto
}

function naLista() {
  const registros = { fichas: [ANA], empresas: [], clientes: [], postos: [], rostos: [], suspeitas: new Map() }
  // When the list leaves the post undefined, the stand-by text is one that the test reads as not
  // claiming anything.
  return montarPessoasDaLista({ ...registros, lotacoes: [] }, HOJE)[0]?.posto ?? 'não se sabe'
}

/**
 * An entry with no exit, seen two hours later, is what makes a shift count as open.
 */
const ENTRADA = { id: 'b', funcionarioId: 'ana', tipo: 'Entrada' as const, data: `${HOJE}T10:00:00Z` }
const comTurnoAberto = {
  funcionarios: [ANA],
  batidas: new Map([['ana', [ENTRADA]]]),
  agora: Date.parse(`${HOJE}T12:00:00Z`),
}

/**
 * "farol" is looked up in an empty map, so that line is about a post that did not come, not about
 * Ana.
 */
const oQueSeDiz = () => ({
  'a lista de colaboradores': naLista(),
  'a ficha': semPostoNaFicha({ id: 'ana', lotacaoGuardada: undefined }, 'Reserva técnica'),
  'os benefícios do mês': agruparPorPosto([{ func: ANA } as LinhaDaCentral])[0]?.posto,
  'a conta corrente': nomeDoPosto({ postosById: new Map() }, 'farol'),
  'quem se pode escalar': gruposDaEquipe()['sem-posto'],
  'o posto dele': semPostoFixo(),
  'o espelho': semLotacao().postoNome,
  'a presença em lote': textoDeForaDoLote('sem-lotacao'),
  'a frequência': notasDaEscala({ escala: null } as FrequenciaDaPessoa, '2026-11')[0],
  'a folha manual': naFolhaManual(),
  'a pré-folha': AGRUPAMENTOS.posto.semChave.nome,
  'os turnos abertos': turnosAbertos({ ...NADA, ...comTurnoAberto })[0]?.postoNome,
})

function entrar(permissoes: Permissoes): void {
  // The account and role stay the same in all three cases, so only the permissions can change the
  // wording.
  const conta = lerConta({ uid: 'u', email: null, anonima: false, marcas: {}, daEquipe: false })
  const perfil = { uid: 'u', nome: 'Rita', ativo: true, role: 'RH' as const, permissoes }
  ligarAtor(montarAtor({ conta, orgId: 'alfa', perfil, grupos: [] }))
}

test.each<[string, Permissoes, boolean]>([
  ['todos os postos', {}, true],
  ['os postos de uma empresa', { empresasPermitidas: ['norte'] }, true],
  ['os postos de um cliente', { clientesPermitidos: ['porto'] }, false],
])('quem vê %s só diz que alguém está na reserva, e que um posto foi removido, se o sabe', (_, permissoes, sabe) => {
  entrar(permissoes)
  const ditas = oQueSeDiz()
  // Any text without one of these hedging phrases counts as a claim, and so does a missing one,
  // which becomes an empty text. New hedged wording has to be added here.
  const afirma = (texto: string | undefined) =>
    !/entre os que você vê|fora do seu acesso|não se sabe/i.test(texto ?? '')
  // Listing the entries that differ, and not just a yes or no, makes a failure show which room
  // spoke wrongly and what it said.
  expect(Object.entries(ditas).filter(([, texto]) => afirma(texto) !== sabe)).toEqual([])
})
