/*
 * Runs the access table of the folha against a test server, signing in as different roles and
 * trying real writes, reads and deletions. Most write cases pass through tentar, which prepares a
 * document, makes the change as the role and returns what was stored. One group calls podeEscrever
 * directly, with no server, to check the limits of a person. The last test compares the month
 * computed by the server with the one a limited user would compute on the page. All tests share
 * one server and one counter of ids, so what one test writes is still there for the next.
 */
import {
  apagarDocumento,
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  documentoPorCaminho,
  gravarDocumento,
  lerConsulta,
  lerDocumento,
  onde,
} from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { podeEscrever } from '@nuvem/comum/acesso'
import type { Filtro } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { baseComPublicadas } from '@/data/base/fonte'
import type { Ler } from '@/data/leituras/colecoes'
import { lerRegistrosCom } from '@/escalas/batidas/registrosDoPonto'
import { batidasDoTexto } from '@/ponto/frequencia/paraTestes'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { acesso } from './acesso'
import { calcularMesDeUmaVez } from './calculo/calcularMes'
import { montadorDoContexto } from './calculo/contexto'
import { buscasDaFolha, type RegistrosDaFolha } from './calculo/registrosDaFolha'
import { lerMesDaFolha } from './calculo/servidor/mesDaFolha'

const servidor = await abrirServidorDosTestes()
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const RECUSADA = { code: 'permission-denied' }
/**
 * The dispensa carries the uid of RH, so it is only good when RH is the one who writes it. The
 * cases below rely on that.
 */
const DISPENSA = { dispensa: { porUid: servidor.uids.RH, motivo: 'já foi acertado' } }
const RECADO = { competencia: '2026-10', funcionarioId: 'ana', ultimaMudancaEm: 'ontem' }

/** Sem `antes`, cria; sem `mudanca`, apaga. */
type Tentativa = [quem: PapelDeTeste, colecao: string, antes: DadosCrus | null, mudanca: DadosCrus | null]
/**
 * Gives each attempt an id of its own. It also lets a test find the document of the last attempt,
 * even when that attempt was refused.
 */
let tentativas = 0

/**
 * The id is taken and antes is stored before the role acts, so both survive a refusal. A refused
 * change rejects the promise and the final read is never reached.
 */
async function tentar(...[papel, colecao, antes, mudanca]: Tentativa) {
  const id = `t${++tentativas}`
  // The starting document is written by the server itself, not by the role, so only the change is
  // put to the rules.
  if (antes) await servidor.banco.semGatilhos().gravar(`${RAIZ}/${colecao}/${id}`, antes)
  const alvo = documentoPorCaminho((await entrarNoTeste(servidor, papel)).banco, RAIZ, colecao, id)
  if (!mudanca) await apagarDocumento(alvo)
  else await (antes ? atualizarDocumento(alvo, mudanca) : gravarDocumento(alvo, mudanca))
  // Read through the server, so the result shows what was really stored, signatures included,
  // whether or not the role may read it.
  return servidor.banco.ler(`${RAIZ}/${colecao}/${id}`)
}

/**
 * Four collections, each with its _linhas, make eight names; lancamentos_previa has no lines and
 * comes in alone as the ninth.
 */
const DO_SERVIDOR = ['folhas_fechadas', 'folhas_fechadas_versoes', 'adiantamentos_fechados', 'folhas_complementares']
  .flatMap(colecao => [colecao, `${colecao}_linhas`])
  .concat('lancamentos_previa')

test.each(DO_SERVIDOR)('nem o Admin grava em %s, e a operação não a lê', async colecao => {
  await expect(tentar('Admin', colecao, { total: 1 }, { total: 2 })).rejects.toMatchObject(RECUSADA)
  const { banco } = await entrarNoTeste(servidor, 'Operacional')
  // The document exists by now, since tentar stored { total: 1 } before the refusal. The error
  // therefore speaks of permission and not of a missing document.
  await expect(lerDocumento(documentoPorCaminho(banco, RAIZ, colecao, `t${tentativas}`))).rejects.toMatchObject(
    RECUSADA,
  )
})

// Each row breaks a different rule. The RH row on recados_do_mes_fechado also touches
// ultimaMudancaEm, which is left to the server; the Admin row sends a dispensa with the uid of RH,
// which dispensaDiferenca compares with the writer.
test.each<Tentativa>([
  ['RH', 'folha_pedidos', { estado: 'preparado' }, { estado: 'lancado' }],
  ['Financeiro', 'folha_pedidos', { estado: 'lancado' }, null],
  ['RH', 'contracheques', null, { funcionarioId: 'ana', ciencia: { em: 'hoje' } }],
  ['RH', 'contracheques', { funcionarioId: 'ana' }, null],
  ['RH', 'recados_do_mes_fechado', RECADO, { ...DISPENSA, ultimaMudancaEm: 'nunca' }],
  ['Admin', 'recados_do_mes_fechado', RECADO, DISPENSA],
  ['Operacional', 'folha_liberacoes', null, { postoId: 'p' }],
])('%s não passa em %s', (...tentativa) => expect(tentar(...tentativa)).rejects.toMatchObject(RECUSADA))

// The counterpart of the refusals: the stored document must contain the change sent. Both rows
// carry a change, which is what allows the non-null assertion.
test.each<Tentativa>([
  ['Financeiro', 'folha_pedidos', { estado: 'preparado' }, { estado: 'lancado' }],
  ['RH', 'recados_do_mes_fechado', RECADO, DISPENSA],
])('%s grava em %s', async (...tentativa) => expect(await tentar(...tentativa)).toMatchObject(tentativa[3]!))

// The write itself is accepted; what must not stand is the name sent by the client, because the
// table signs liberadoPor with the name of whoever writes.
test('quem conferiu o posto, é o servidor que diz', async () =>
  expect(await tentar('RH', 'folha_liberacoes', null, { liberadoPor: 'o diretor' })).not.toMatchObject({
    liberadoPor: 'o diretor',
  }))

// The third row is refused although the document is of posto p, the very one allowed: a limit by
// posto or by client is enough to bar this check, while a limit by company only has to match e1.
test.each([
  ['a sua empresa', { empresasPermitidas: ['e1'] }, true],
  ['outra empresa', { empresasPermitidas: ['e2'] }, false],
  ['só alguns postos', { postosPermitidos: ['p'] }, false],
  ['só os postos de um cliente', { clientesPermitidos: ['c'] }, false],
])('conferir com limite: %s', (_, permissoes, pode) => {
  const quem = montarAtor({
    conta: { uid: 'u1', email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId: 'casa',
    grupos: [],
    perfil: { uid: 'u1', nome: 'Ana', role: 'RH', ativo: true, permissoes },
  })
  expect(
    podeEscrever(acesso.folha_liberacoes, quem, { id: 'x', antes: null, depois: { empresaId: 'e1', postoId: 'p' } }),
  ).toBe(pode)
})

// The line is stored without pagamentoEm and its parent c1 holds 2026-11-20. The search from
// 2026-11-01 can only find c1_0 if the line took the day from the parent through registroId.
test('a linha de uma complementar que não dizia o dia do pagamento também se acha por ele', async () => {
  const linhas = `${RAIZ}/folhas_complementares_linhas`
  await servidor.banco.gravar(`${RAIZ}/folhas_complementares/c1`, { pagamentoEm: '2026-11-20' })
  await servidor.banco.gravar(`${linhas}/c1_0`, { registroId: 'c1' })
  const doDia = await servidor.banco.buscar(linhas, { filtros: [['pagamentoEm', '>=', '2026-11-01']] })
  expect(doDia.map(({ id }) => id)).toEqual(['c1_0'])
})

test('a diária feita noutro posto não vira hora extra na prévia de quem só cuida do posto da pessoa', async () => {
  const dela = { funcionarioId: 'dora' }
  const jornada = { tipoJornada: '6x1', diasFolga: [0], horaEntrada: '08:00', horaSaida: '16:00' }
  const diaria = { data: '2026-06-08', horario: '16:00–20:00', status: 'a_pagar' }
  // The diária runs from 16:00 to 20:00, right after her shift of 08:00 to 16:00, and belongs to
  // another posto than her escala.
  const registros: Record<string, object> = {
    'funcionarios/dora': { nome: 'Dora', status: 'Ativo', admissao: '2026-01-05', salarioCentavos: 220_000 },
    'escalas/dora': { ...dela, ...jornada, postoId: 'meu', status: 'Ativo' },
    'extras/diaria': { ...dela, ...diaria, postoId: 'outro' },
  }
  // The punches cover 08:00 to 20:00 on both days, yet only 8 June has a diária to explain the
  // last four hours.
  for (const data of ['2026-06-08', '2026-06-09'])
    for (const { id, ...batida } of batidasDoTexto('E08:00 S20:00', data))
      registros[`pontos/${data}${id}`] = { ...batida, ...dela, postoId: 'outro' }
  for (const [caminho, dados] of Object.entries(registros)) await servidor.banco.gravar(`${RAIZ}/${caminho}`, dados)

  const permissoes = { postosPermitidos: ['meu'] }
  const perfil = { uid: servidor.uids.RH, nome: 'Rita', role: 'RH' as const, ativo: true, permissoes }
  // The stored user and the ator built below get the same permissoes, so the server and the
  // filters agree on the limits. Nothing puts the user back, so a test added after this one would
  // find RH limited.
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes })
  const conta = { uid: perfil.uid, email: null, tipo: 'pessoa' as const, daEquipe: false, funcionarioId: null }
  const quem = montarAtor({ conta, orgId: AMBIENTE_DE_TESTE, perfil, grupos: [] })
  const { banco } = await entrarNoTeste(servidor, 'RH')
  // Reads as the signed-in RH and adds the limits of the person to the filters of every search, to
  // get what the page would get.
  const ler = (async <T>(colecao: string, ...filtros: Filtro[]) => {
    const restricoes = [...filtros, ...limitesDaPessoa(colecao as ColecaoConhecida, quem)].map(f => onde(...f))
    const { docs } = await lerConsulta(consulta(colecaoPorCaminho(banco, RAIZ, colecao), ...restricoes))
    return docs.map(doc => ({ ...doc.data<object>(), id: doc.id }) as T)
  }) as Ler
  const lidos = Object.entries(buscasDaFolha('2026-06')).map(async ([nome, { colecao, filtros }]) => [
    nome,
    await ler(colecao, ...filtros),
  ])
  const naPagina = { biblioteca: [], ...Object.fromEntries(await Promise.all(lidos)) } as RegistrosDaFolha
  const pedido = { competencia: '2026-06', empresaId: null, hoje: '2026-07-10' }
  const ponto = await lerRegistrosCom(ler, { de: '2026-06-01', ate: '2026-06-30' })
  const contextos = [
    await lerMesDaFolha(servidor.banco, AMBIENTE_DE_TESTE, pedido),
    montadorDoContexto()(pedido, naPagina, ponto, baseComPublicadas([])),
  ]
  // One list per context, the server first and the page second, each with the extra minutes of its
  // people. Dora is alone in both, and the two must agree on 360.
  const extras = contextos.map(contexto => calcularMesDeUmaVez(contexto).pessoas.map(({ r }) => r.minutosHoraExtra))
  expect(extras).toEqual([[360], [360]])
})
