import { type Dia, diasEntre, ehDiaIso, type Mes, somarDias, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import type { ComPassado } from '@/data/passado/passado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { aplicarAliquota, inteiroPositivo, percentualEmTexto } from '@/data/texto/numeros'
import { comoLista } from '../fatura/leitura'
import type { Contrato, ReajusteDoContrato } from '../tipos'
import { diaDoMesOuOUltimo } from './calendarioDeFaturamento'
import { contratoNoMes } from './contratoNoMes'
import { diaDeCalendarioOuVazio, reajustesQueValem, valorReajustadoDoMes } from './valorDoMes'

export const INDICES_COM_SERIE: readonly string[] = ['IPCA', 'IGP-M', 'INPC']

/** A variação de cada mês, em porcentagem. */
type Serie = Record<Mes, number>

/** O documento `config/indices`. */
export interface IndicesDeReajuste {
  series?: Record<string, Serie>
  /** Números inventados, da demonstração. */
  exemplo?: boolean
  atualizadoEm?: unknown
}

export interface SugestaoDeReajuste {
  contratoId: string
  clienteId: string
  numero: string
  aniversarioISO: Dia
  /** Negativo quando já passou. */
  diasParaAniversario: number
  indice: string
  valorAtualCentavos: number
  situacao: 'pronto' | 'indices-incompletos' | 'sem-indice' | 'dissidio'
  explicacao: string
  percentual12m?: number
  valorSugeridoCentavos?: number
  /** O que se reajusta: o valor do mês do aniversário e, se entretanto mudou ou vai mudar, os seguintes. */
  valores?: ValorReajustado[]
  mesesFaltando?: Mes[]
}

export interface ValorReajustado {
  desde: Dia
  deCentavos: number
  paraCentavos: number
}

type Aniversario = Omit<SugestaoDeReajuste, 'situacao' | 'explicacao'> & { contrato: Contrato }

const MENOR_INTERVALO_EM_DIAS = 360
const CEM_POR_CENTO_EM_PPM = 1_000_000

const indiceDo = ({ reajusteIndice }: Contrato): string => reajusteIndice || 'IPCA'

const aniversarioNoAno = (base: Dia, ano: number) =>
  diaDoMesOuOUltimo(`${ano}-${base.slice(5, 7)}`, Number(base.slice(8)))

function proximoAniversario(base: Dia, hoje: Dia): Dia {
  const ano = Number(hoje.slice(0, 4))
  const desteAno = aniversarioNoAno(base, ano)
  return desteAno < hoje ? aniversarioNoAno(base, ano + 1) : desteAno
}

export const mesesDoAcumulado = (aniversario: Dia): Mes[] =>
  Array.from({ length: 12 }, (_, i) => somarMeses(aniversario, i - 12).slice(0, 7))

export function acumuladoDoIndice(serie: Serie | undefined, meses: Mes[]): { ppm: number } | { mesesFaltando: Mes[] } {
  const mesesFaltando = meses.filter(mes => !Number.isFinite(serie?.[mes]))
  if (!serie || mesesFaltando.length) return { mesesFaltando }
  const fator = meses.reduce((acumulado, mes) => acumulado * (1 + serie[mes]! / 100), 1)
  return { ppm: Math.round((fator - 1) * CEM_POR_CENTO_EM_PPM) }
}

function aniversarioATratar(contrato: Contrato, hoje: Dia, horizonteDias: number, toleranciaDias: number): Dia | null {
  const base = reajustesQueValem(contrato).at(-1)?.em ?? diaDeCalendarioOuVazio(contrato.vigenciaInicio)
  if (!ehDiaIso(base)) return null
  const proximo = proximoAniversario(base, hoje)
  // Um ano do calendário, e não 365 dias: num ano bissexto o aniversário mudaria de dia, e às vezes de mês.
  const anterior = aniversarioNoAno(base, Number(proximo.slice(0, 4)) - 1)
  const estaPerto = diasEntre(hoje, proximo)! <= horizonteDias
  if (!estaPerto && diasEntre(anterior, hoje)! > toleranciaDias) return null
  const aniversario = estaPerto ? proximo : anterior
  // O valor com que o contrato se cadastrou já era o daquele dia.
  if (aniversario < diaNoFuso(contrato.criadoEm)) return null
  return diasEntre(base, aniversario)! >= MENOR_INTERVALO_EM_DIAS ? aniversario : null
}

/** De que dia foi sendo cada valor do contrato, sem os que alguém desfez: depois de voltar ao que era, nada mudou. */
function valoresQueFicaram(contrato: Contrato & ComPassado) {
  const deAntes = comoLista(contrato.anteriores).filter(({ campo }) => campo === 'valorMensalCentavos')
  const valores = [...deAntes.map(({ valor }) => Number(valor) || 0), inteiroPositivo(contrato.valorMensalCentavos)]
  return valores.reduce<{ valor: number; desde: Dia }[]>((ate, valor, i) => {
    const jaValeu = ate.findIndex(um => um.valor === valor)
    return jaValeu < 0
      ? ate.concat({ valor, desde: i ? somarDias(deAntes[i - 1]!.ate, 1) : '' })
      : ate.slice(0, jaValeu + 1)
  }, [])
}

/** Quem o escreve à mão arredonda o valor, ou a percentagem. */
const FOLGA_DO_INDICE_EM_PPM = 2_500

/**
 * Quem reajusta sem o botão escreve um valor maior, a valer do mês do aniversário em diante: o que subiu quanto o índice manda ou, sem
 * série que o diga, qualquer um. O que baixou, porque parte do serviço passou a outro contrato, não se reajustou.
 */
function jaTemOValorNovo(contrato: Contrato, aniversario: Dia, indices: IndicesDeReajuste | null): boolean {
  const indice = indiceDo(contrato)
  const acumulado = acumuladoDoIndice(indices?.series?.[indice], mesesDoAcumulado(aniversario))
  const doIndice = (subiuEmPpm: number) =>
    !INDICES_COM_SERIE.includes(indice) ||
    ('ppm' in acumulado && Math.abs(subiuEmPpm - acumulado.ppm) <= FOLGA_DO_INDICE_EM_PPM)
  return valoresQueFicaram(contrato).some(({ valor, desde }, i, todos) => {
    const era = todos[i - 1]?.valor ?? valor
    return desde >= `${aniversario.slice(0, 7)}-01` && valor > era && doIndice((valor / era - 1) * CEM_POR_CENTO_EM_PPM)
  })
}

function momento(dias: number): string {
  if (dias < 0) return `passou há ${-dias} dia(s) SEM reajuste registrado`
  return dias === 0 ? 'é HOJE' : `em ${dias} dia(s)`
}

/** O posto que se juntou ao contrato depois do aniversário, ou só se junta no mês que vem, não se cobra desde ele. */
function valoresDesde(
  contrato: Contrato & ComPassado,
  aniversario: Dia,
): Pick<ValorReajustado, 'desde' | 'deCentavos'>[] {
  const primeiro = `${aniversario.slice(0, 7)}-01`
  const mudou = comoLista(contrato.anteriores).flatMap(({ campo, ate }) =>
    campo === 'valorMensalCentavos' && ate >= primeiro ? somarDias(ate, 1) : [],
  )
  return [primeiro, ...mudou].map(desde => ({
    desde,
    deCentavos: valorReajustadoDoMes(contrato, desde.slice(0, 7)).valorCentavos,
  }))
}

function sugerir({ contrato, ...aniversario }: Aniversario, indices: IndicesDeReajuste | null): SugestaoDeReajuste {
  const { indice, aniversarioISO, valorAtualCentavos } = aniversario
  const dizer = (situacao: SugestaoDeReajuste['situacao'], resto: string) => ({
    ...aniversario,
    situacao,
    explicacao: `Aniversário ${momento(aniversario.diasParaAniversario)}${resto}`,
  })
  if (indice === 'Dissídio da categoria')
    return dizer(
      'dissidio',
      ` (${diaBr(aniversarioISO)}). O índice é o DISSÍDIO da categoria — confira a convenção coletiva e prepare o aditivo.`,
    )
  if (!INDICES_COM_SERIE.includes(indice))
    return dizer('sem-indice', `, mas o índice "${indice}" não tem série automática — calcule à mão.`)
  const acumulado = acumuladoDoIndice(indices?.series?.[indice], mesesDoAcumulado(aniversarioISO))
  if ('mesesFaltando' in acumulado) {
    const falta = `, mas faltam índices de ${acumulado.mesesFaltando.join(', ')} na tabela — sugestão parcial não sai (número errado é pior que nenhum).`
    return { ...dizer('indices-incompletos', falta), ...acumulado }
  }
  const percentual12m = acumulado.ppm / 10_000
  const reajustar = (centavos: number) =>
    aplicarAliquota(centavos, CEM_POR_CENTO_EM_PPM + acumulado.ppm, 'metade_para_cima') ?? 0
  const sugerido = reajustar(valorAtualCentavos)
  const reajustados = valoresDesde(contrato, aniversarioISO).map(um => ({
    ...um,
    paraCentavos: reajustar(um.deCentavos),
  }))
  // Quem não lê o valor do contrato ainda sabe quanto ele se reajusta.
  const valores = valorAtualCentavos ? ` — ${formatarCentavos(valorAtualCentavos)} → ${formatarCentavos(sugerido)}` : ''
  const conta = `. ${indice} acumulado de 12 meses: ${percentualEmTexto(percentual12m)}${valores}.`
  return { ...dizer('pronto', conta), percentual12m, valorSugeridoCentavos: sugerido, valores: reajustados }
}

export function sugestoesDeReajuste(entrada: {
  contratos: readonly Contrato[]
  hoje: Dia
  indices: IndicesDeReajuste | null
  horizonteDias?: number
  toleranciaAtrasoDias?: number
}): SugestaoDeReajuste[] {
  const { contratos, hoje, indices, horizonteDias = 60, toleranciaAtrasoDias = 180 } = entrada
  return (
    contratos
      // O que só descansa no mês que vem ainda se reajusta neste.
      .filter(
        contrato => contratoNoMes(contrato, hoje).status === 'Ativo' && contrato.reajusteIndice !== 'Sem reajuste',
      )
      .flatMap(contrato => {
        const aniversarioISO = aniversarioATratar(contrato, hoje, horizonteDias, toleranciaAtrasoDias)
        if (!aniversarioISO || jaTemOValorNovo(contrato, aniversarioISO, indices)) return []
        const mes = [aniversarioISO, hoje].sort()[1]!.slice(0, 7)
        const aniversario = {
          contrato,
          contratoId: contrato.id,
          clienteId: contrato.clienteId,
          numero: contrato.numero,
          aniversarioISO,
          diasParaAniversario: diasEntre(hoje, aniversarioISO)!,
          indice: indiceDo(contrato),
          valorAtualCentavos: valorReajustadoDoMes(contrato, mes).valorCentavos,
        }
        return sugerir(aniversario, indices)
      })
      .sort((a, b) => a.diasParaAniversario - b.diasParaAniversario)
  )
}

/** O que se grava no contrato; nulo quando a sugestão não chegou a um valor. */
export function reajusteDaSugestao(sugestao: SugestaoDeReajuste | undefined, por: string): ReajusteDoContrato | null {
  if (sugestao?.situacao !== 'pronto') return null
  const { aniversarioISO: em, indice, percentual12m: percentualPct, valores: [doAniversario] = [] } = sugestao
  if (!doAniversario?.paraCentavos || percentualPct === undefined) return null
  const { deCentavos, paraCentavos } = doAniversario
  return { em, indice, percentualPct, deCentavos, paraCentavos, por }
}
