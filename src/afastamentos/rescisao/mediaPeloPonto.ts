import { contratoNaData } from '@/cadastro/contrato/vigenciaContratual'
import type { Dia, Mes, Periodo } from '@/data/calendario/dias'
import { ehDiaIso, mesAnterior, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { competenciasDoPeriodo } from '@/folha/adicionais/mediaDeVariaveis'
import type { Diaria } from '@/folha/adicionais/semAsDiarias'
import type { ContextoDaFolha } from '@/folha/calculo/contexto'
import { lugarDaPessoa, type PessoaDaPrevia } from '@/folha/calculo/pessoaDaPrevia'
import type { Batida } from '@/ponto/tipos'
import { mediaDosMeses, type TrabalhoDoAquisitivo } from '../ferias/mediaDasFerias'
import type { RegistrosDoAcerto } from './registrosDoAcerto'

/** As horas da pessoa noutros meses, que não o da saída. */
export interface PontoDaPessoa {
  batidas: readonly Batida[]
  diarias: readonly Diaria[]
}

export const SEM_PONTO: PontoDaPessoa = { batidas: [], diarias: [] }

/** Os doze meses antes da saída, ou os que houve. */
export function mesesDaMedia(desligamento: Dia, admissao: Dia | undefined): Mes[] {
  if (!ehDiaIso(desligamento)) return []
  const primeiro = [somarMeses(desligamento, -12), ehDiaIso(admissao) ? admissao : ''].sort()[1]!.slice(0, 7)
  return competenciasDoPeriodo(primeiro, mesAnterior(desligamento.slice(0, 7)))
}

/** Do primeiro ao último mês da média em que aqui nada se pagou à pessoa; nulo, se não há nenhum. */
export function periodoPagoNoutroSistema(registros: RegistrosDoAcerto, desligamento: Dia): Periodo | null {
  const { funcionarios, fechadas, todasAsLinhas, todasAsComplementares, linhasDeTodasAsComplementares } = registros
  const { admissao = '' } = funcionarios[0] ?? {}
  const comLinha = new Set([...todasAsLinhas, ...linhasDeTodasAsComplementares].map(({ registroId }) => registroId))
  const valem = todasAsComplementares.filter(({ canceladaEm }) => !canceladaEm)
  const pagos = new Set([...fechadas, ...valem].flatMap(({ id, competencia }) => (comLinha.has(id) ? competencia : [])))
  // De um contrato que já acabou, a admissão da ficha é a do seguinte.
  const meses = mesesDaMedia(desligamento, admissao <= desligamento ? admissao : '').filter(mes => !pagos.has(mes))
  return meses.length ? { de: `${meses[0]}-01`, ate: ultimoDiaDoMes(meses.at(-1)!) } : null
}

/** O que o ponto e os lançamentos de um mês dão de hora extra e adicional noturno; nulo, de um mês sem nenhum. */
export function variaveisPeloPonto(
  contexto: ContextoDaFolha,
  { func }: PessoaDaPrevia,
  { batidas, diarias, lancamentos }: PontoDaPessoa & Pick<TrabalhoDoAquisitivo, 'lancamentos'>,
  remuneracaoBaseCentavos: number,
  desligamento: Dia,
): (mes: Mes) => number | null {
  const { config, registros } = contexto
  const { escala } = lugarDaPessoa(contexto, func)
  const adicionais = contexto
    .reguaDe(func.id)
    .adicionaisDe?.(
      contratoNaData(func, desligamento),
      escala?.postoId,
      escala && jornadaNaData(escala, desligamento).tipoJornada,
    )
  const trabalho = {
    batidas,
    diarias,
    lotacoes: registros.escalas,
    postos: registros.postos,
    contratos: registros.contratos,
    adicionais,
    lancamentos,
  }
  return mes => {
    const { semPonto, centavos } = mediaDosMeses({ de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }, 'da média', {
      ficha: func,
      parametros: config,
      trabalho,
      remuneracaoBaseCentavos,
      dia: desligamento,
    })
    return semPonto ? null : centavos
  }
}
