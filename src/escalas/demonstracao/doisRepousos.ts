import type { JornadaDoContrato } from '@/cadastro/contrato/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { codigoDaEscala, descricaoDaEscala } from '../conferir/divergenciaDaJornada'
import { horasPorSemana } from '../jornada/escala'
import { VIGENCIA_DOS_DOIS_REPOUSOS } from '../jornada/escalaLei'
import { historicoDaJornada } from '../jornada/jornadaPorData'
import type { Jornada, LinhaPrevista, Lotacao, Posto } from '../tipos'

const { vigenteDe } = VIGENCIA_DOS_DOIS_REPOUSOS

/** Passaram a revezar-se todos os dias; os outros postos de limpeza deixaram o sábado. */
const ABREM_TODOS_OS_DIAS = new Set(['Praça de Alimentação', 'Corredores e Banheiros', 'Enfermarias'])

/** Só de seis em seis o 4x2 dá a mesma gente todos os dias; quem sobra vem nos dias de semana. */
const quantosRevezam = (posto: string, equipe: number): number =>
  ABREM_TODOS_OS_DIAS.has(posto) ? equipe - (equipe % 6) : 0

/** Oito horas por dia: são as 40 por semana que a lei pede um ano depois. */
const horarioNovo = (entrada: string | undefined): [entrada: string, saida: string] =>
  entrada === '14:00' ? ['13:00', '22:00'] : ['06:00', '15:00']

/** A primeira daqui já sai às 17:24; as outras recepcionistas ainda passam vinte e quatro minutos do limite. */
const RECEPCAO_JA_AJUSTADA = 'Secretaria'

export function postoComDoisRepousos(posto: Posto): Posto {
  const previstos = posto.previstos?.flatMap((linha): LinhaPrevista[] => {
    if (linha.escala !== '6x1') return [linha]
    const [horaInicio, horaFim] = horarioNovo(linha.horaInicio)
    const comum = { ...linha, horaInicio, horaFim, horario: `${horaInicio} às ${horaFim}` }
    const revezam = quantosRevezam(posto.nome, linha.quantidade)
    return [
      { ...comum, escala: '4x2', quantidade: revezam },
      { ...comum, escala: '5x2', quantidade: linha.quantidade - revezam },
    ].filter(({ quantidade }) => quantidade)
  })
  return { ...posto, previstos }
}

/** A equipe como ficou com a lei; os dias de antes continuam a ser os da escala antiga. */
export function equipeComDoisRepousos(
  { nome }: Posto,
  equipe: readonly Lotacao[],
  pessoas: ReadonlyMap<string, Funcionario>,
): Lotacao[] {
  function mudar(lotacao: Lotacao, nova: Jornada, antes = lotacao): Lotacao {
    const jaEstava = (pessoas.get(lotacao.funcionarioId)?.admissao ?? '') < vigenteDe
    return { ...lotacao, ...nova, ...(jaEstava && historicoDaJornada(antes, nova, vigenteDe)) }
  }
  const revezam = quantosRevezam(nome, equipe.length)
  return equipe.map((lotacao, ordem) => {
    if (nome === RECEPCAO_JA_AJUSTADA && !ordem) return mudar(lotacao, { horaSaida: '17:24' })
    if (lotacao.tipoJornada !== '6x1') return lotacao
    const [horaEntrada, horaSaida] = horarioNovo(lotacao.horaEntrada)
    const nova: Jornada = {
      horaEntrada,
      horaSaida,
      ...(ordem < revezam
        ? { tipoJornada: '4x2', diaBase: somarDias(vigenteDe, (ordem % 3) * 2), diasFolga: [] }
        : { tipoJornada: '5x2', diasFolga: [0, 6] }),
    }
    // Onde se abre todos os dias, a folga de cada um já caía no seu.
    const antes = revezam ? { ...lotacao, diasFolga: [ordem % 7] } : lotacao
    return mudar(lotacao, nova, antes)
  })
}

export const jornadaDaFicha = (lotacao: Lotacao): JornadaDoContrato => ({
  tpJornada: codigoDaEscala(lotacao) ?? undefined,
  qtdHrsSem: horasPorSemana(lotacao) ?? 40,
  tmpParc: '0',
  dscJorn: descricaoDaEscala(lotacao),
  horNoturno: false,
})
