/*
 * Builds the scheduling part of the demonstration data on top of the posts, people and postings
 * already in the collection. Posts and teams are first adapted to the two-rest-day rule, when it
 * is in force on the given day, and to the special teams in EQUIPES. From the result come
 * contracts, post updates, and the postings that changed together with the matching employee
 * records.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Contrato } from '@/faturamento/tipos'
import { equipeComDoisRepousos, jornadaDaFicha, postoComDoisRepousos } from './demonstracao/doisRepousos'
import { doisRepousosValendo } from './jornada/escalaLei'
import { historicoDaJornada } from './jornada/jornadaPorData'
import type { Jornada, Lotacao, Posto } from './tipos'

/** Uma equipe que não cumpre a escala mais comum da sua função. */
interface EquipeDiferente {
  jornada: Required<Pick<Jornada, 'tipoJornada' | 'horaEntrada' | 'horaSaida' | 'intervaloMin'>>
  pessoas: number
  /** Num ciclo, quantos dias depois do colega cada um começa. */
  passo?: number
  mudouHaDias?: number
}

/**
 * Keyed by post name, which must match the registered name exactly; otherwise the post silently
 * keeps its usual schedule.
 */
const EQUIPES: Readonly<Record<string, EquipeDiferente>> = {
  'Parque da Colina': {
    jornada: { tipoJornada: '24x48', horaEntrada: '07:00', horaSaida: '07:00', intervaloMin: 120 },
    pessoas: 3,
    passo: 1,
  },
  'Vestiários e Refeitório': {
    jornada: { tipoJornada: '4x2', horaEntrada: '06:00', horaSaida: '15:00', intervaloMin: 60 },
    pessoas: 6,
    passo: 2,
  },
  'Salas de Consulta': {
    jornada: { tipoJornada: '5x2', horaEntrada: '07:00', horaSaida: '16:24', intervaloMin: 60 },
    pessoas: 4,
    mudouHaDias: 10,
  },
}
const POSTO_SEM_CONTRATO = 'Horto'

function comAEquipe(posto: Posto): Posto {
  const equipe = EQUIPES[posto.nome]
  if (!equipe) return posto
  const { tipoJornada: escala, horaEntrada: horaInicio, horaSaida: horaFim } = equipe.jornada
  const linha = { escala, horaInicio, horaFim, horario: `${horaInicio} às ${horaFim}`, quantidade: equipe.pessoas }
  // Only the first planned line survives, with its schedule and headcount replaced, so the post
  // must already have a planned list.
  return { ...posto, previstos: [{ ...posto.previstos![0]!, ...linha }] }
}

/**
 * ordem is the person's position in the team. With 24x48 and passo 1, three people start 360, 359
 * and 358 days ago, so their cycles are one day apart. With 4x2 and passo 2, six people start in
 * pairs at three points of the six-day cycle, which keeps four at work each day.
 */
function naEquipe(lotacao: Lotacao, ordem: number, equipe: EquipeDiferente, hoje: Dia): Lotacao {
  const { jornada, pessoas, passo, mudouHaDias } = equipe
  // People beyond the planned headcount stay on record as inactive instead of disappearing.
  if (ordem >= pessoas) return { ...lotacao, status: 'Inativo' }
  const nova = { ...jornada, diasFolga: [], diaBase: passo ? somarDias(hoje, -360 + ordem * passo) : '' }
  // The history is built from the posting as it was before the new hours, and spread last so that
  // its fields prevail. Without mudouHaDias nothing is added.
  return { ...lotacao, ...nova, ...(mudouHaDias && historicoDaJornada(lotacao, nova, somarDias(hoje, -mudouHaDias))) }
}

/** Por mês, e por pessoa: quem recebe periculosidade custa mais. */
const PRECO_DA_FUNCAO: Readonly<Record<string, number>> = { Vigilante: 770_000, 'Bombeiro Civil': 760_000 }
const PRECO_COMUM = 510_000

const deVigilancia = ({ previstos }: Posto): boolean => previstos?.[0]?.funcao === 'Vigilante'
const idDoContrato = ({ id }: Posto): string => id.replace('posto', 'contrato')

function contratoDoPosto(posto: Posto, i: number, hoje: Dia): Contrato {
  const sorteio = criarSorteio(idDoContrato(posto))
  const funcoes = posto.previstos ?? []
  const { logradouro, numero, bairro, municipio: cidade, uf, cep } = posto.endereco!
  // Starts on the first of a month at most 40 months back and runs for 48, so the contract is
  // still in force today. Ten months before May 2030 gives 2029-07-01 to 2033-06-30.
  const vigenciaInicio = somarMeses(`${hoje.slice(0, 7)}-01`, -sorteio.inteiro(4, 40))
  // In cents, with the base taken from the first planned function. A draw of 12 on the common
  // price gives 510,000 + 12,000 = 522,000 per person, or 2,088,000 a month for four.
  const porPessoa = (PRECO_DA_FUNCAO[funcoes[0]?.funcao ?? ''] ?? PRECO_COMUM) + sorteio.inteiro(0, 40) * 1000
  return {
    id: idDoContrato(posto),
    numero: `CT-${String(i + 1).padStart(4, '0')}`,
    clienteId: posto.clienteId,
    empresaId: deVigilancia(posto) ? VIGILANCIA : SERVICOS,
    descricao: `${funcoes[0]?.funcao} — ${posto.nome}`,
    status: 'Ativo',
    valorMensalCentavos: funcoes.reduce((soma, { quantidade }) => soma + quantidade * porPessoa, 0),
    diaVencimento: sorteio.um([5, 10, 15, 20]),
    vigenciaInicio,
    vigenciaFim: somarDias(somarMeses(vigenciaInicio, 48), -1),
    reajusteIndice: 'Dissídio da categoria',
    funcoes,
    enderecos: [{ postoId: posto.id, postoNome: posto.nome, logradouro, numero, bairro, cidade, uf, cep }],
  }
}

function gerar(hoje: Dia, acervo: Acervo) {
  const comDoisRepousos = doisRepousosValendo(hoje)
  const postos = acervo<Posto>('postos')
    .map(comAEquipe)
    .map(posto => (comDoisRepousos ? postoComDoisRepousos(posto) : posto))
  // Filtered before numbering, so contract numbers run on without a gap. The post left out can
  // still have changed postings below.
  const contratados = postos.filter(({ nome }) => nome !== POSTO_SEM_CONTRATO)
  const pessoaDe = mapaPorId(acervo<Funcionario>('funcionarios'))
  const equipes = agruparPor(acervo<Lotacao>('escalas'), ({ postoId }) => postoId)
  const mudadas = postos.flatMap(posto => {
    const cadastrada = equipes.get(posto.id) ?? []
    const diferente = EQUIPES[posto.nome]
    // Teams given a different schedule outright skip the conversion. One with mudouHaDias goes
    // through it first, because its earlier hours remain in the history and must follow the rule
    // too.
    const eraDeSeisDias = comDoisRepousos && (!diferente || diferente.mudouHaDias)
    const equipe = eraDeSeisDias ? equipeComDoisRepousos(posto, cadastrada, pessoaDe) : cadastrada
    // An untouched posting is still the same object, so comparing by identity at the same position
    // keeps only the changed ones. The steps above must therefore preserve the team's order.
    return equipe
      .map((lotacao, ordem) => (diferente ? naEquipe(lotacao, ordem, diferente, hoje) : lotacao))
      .filter((lotacao, ordem) => lotacao !== cadastrada[ordem])
  })
  return [
    ...contratados.flatMap((posto, i) => [
      documento('contratos', contratoDoPosto(posto, i, hoje)),
      documento('postos', {
        id: posto.id,
        previstos: posto.previstos,
        contratoId: idDoContrato(posto),
        regimeEscala: deVigilancia(posto) ? 'escala' : 'aberto',
      }),
    ]),
    ...mudadas.map(lotacao => {
      const { id, esocial } = pessoaDe.get(lotacao.funcionarioId)!
      // The existing esocial fields are copied along, so that only jornada changes and agrees with
      // the posting written below.
      return documento('funcionarios', { id, esocial: { ...esocial, jornada: jornadaDaFicha(lotacao) } })
    }),
    ...mudadas.map(lotacao => documento('escalas', lotacao)),
  ]
}

/**
 * Has to run after cadastro, because gerar reads the posts, employees and postings from the
 * collection.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
