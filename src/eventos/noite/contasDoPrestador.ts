/*
 * Works out one person's record over many nights: those they had to attend, those they missed and
 * what they earned. Both exported functions first pick the attendances that count, then use the
 * nights these cover to decide which rostered nights are owed and which were missed.
 * frequenciaDoPrestador covers all the data it is given and extratoDoMesDoPrestador a single
 * month, but they share the same filters, so a night is judged alike in both. The caller supplies
 * hoje.
 */
import { compararValores } from '@nuvem/comum/consulta'
import type { Dia, Mes } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import { semSaida } from '@/eventos/encerrar/transicoes'
import { saiuOuVaiParaOBanco } from '../encerrar/transicoes'
import { type SituacaoDoPagamento, situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { dispensouAEquipe } from './horasDaNoite'
import { valor } from './valores'

/** De uma noite, o que diz se alguém tinha de estar lá. */
export type NoiteCobrada = Pick<
  Evento,
  'id' | 'data' | 'status' | 'encerradoEm' | 'historicoEncerramentos' | 'horaChegada' | 'horaInicio'
> & { escalados: readonly { prestadorId: string }[] }
type NoiteDoPrestador = Pick<Evento, keyof NoiteCobrada | 'localNome'>

const somarDiarias = (itens: readonly { diariaCentavos?: number }[]) =>
  itens.reduce((soma, { diariaCentavos }) => soma + valor(diariaCentavos), 0)
/**
 * null and not 0 when there was nothing to attend, so a person without owed nights does not look
 * like someone who missed them all.
 */
const porcento = (parte: number, todo: number) => (todo ? (parte / todo) * 100 : null)

/** As noites em que a pessoa tinha de estar: a cancelada não conta, nem a que ainda não aconteceu. */
const noitesCobradas = <N extends NoiteCobrada>(
  prestadorId: string,
  eventos: readonly N[],
  veio: ReadonlySet<string>,
  hoje: Dia,
): N[] =>
  eventos.filter(
    e =>
      e.status !== 'Cancelado' &&
      (!!e.encerradoEm || e.data < hoje) &&
      e.escalados?.some(escalado => escalado.prestadorId === prestadorId) &&
      (veio.has(e.id) || !dispensouAEquipe(e)),
  )

/** O que a pessoa trabalhou. Cancelada a noite, o que ainda não se pagou já não se paga. */
function trabalhosDe(
  prestadorId: string,
  eventos: readonly NoiteCobrada[],
  presencas: readonly PresencaDeEvento[],
): PresencaDeEvento[] {
  // Only nights known to be cancelled are excluded, so an attendance whose event is not in eventos
  // still counts. On a cancelled night, the attendance stays when saiuOuVaiParaOBanco accepts it.
  const canceladas = new Set(eventos.filter(e => e.status === 'Cancelado').map(e => e.id))
  return presencas.filter(p => p.prestadorId === prestadorId && (!canceladas.has(p.eventoId) || saiuOuVaiParaOBanco(p)))
}

export interface FrequenciaDoPrestador {
  escalasCobradas: number
  compareceu: number
  faltou: number
  taxaComparecimento: number | null
  vezesExtra: number
  totalGanhoCentavos: number
  ultimoTrabalho: Dia | null
  totalTrabalhos: number
  saidasNaoRegistradas: number
}

export function frequenciaDoPrestador(
  prestadorId: string,
  eventos: readonly NoiteCobrada[],
  presencas: readonly PresencaDeEvento[],
  hoje: Dia,
): FrequenciaDoPrestador {
  const dela = trabalhosDe(prestadorId, eventos, presencas)
  const veio = new Set(dela.map(p => p.eventoId))
  // A night is owed once it is closed or its date is before hoje, so tonight's open event is not
  // yet an absence. If the crew was dismissed, it is owed only by those who came anyway, which is
  // why veio has to be built first.
  const cobradas = noitesCobradas(prestadorId, eventos, veio, hoje)
  // Counts rostered nights only. Someone rostered for 4 nights who came to 3 and worked 2 others
  // as an extra has 3 here, 1 absence and a rate of 75, while totalTrabalhos is 5.
  const compareceu = cobradas.filter(e => veio.has(e.id)).length
  return {
    escalasCobradas: cobradas.length,
    compareceu,
    faltou: cobradas.length - compareceu,
    taxaComparecimento: porcento(compareceu, cobradas.length),
    vezesExtra: dela.filter(p => p.foraDaEscala).length,
    totalGanhoCentavos: somarDiarias(dela),
    ultimoTrabalho: dela.map(p => p.data).reduce<Dia | null>((maior, d) => (!maior || d > maior ? d : maior), null),
    totalTrabalhos: dela.length,
    saidasNaoRegistradas: dela.filter(semSaida).length,
  }
}

export interface LinhaDoExtrato {
  data: Dia
  localNome: string
  funcao: string
  tipo: 'trabalhou' | 'faltou'
  entradaEm: string | null
  saidaEm: string | null
  semSaida: boolean
  foraDaEscala: boolean
  diariaCentavos: number
  /**
   * Left out on the lines of missed nights, which have nothing to pay.
   */
  pagamento?: SituacaoDoPagamento
}

export function extratoDoMesDoPrestador(
  prestadorId: string,
  mes: Mes,
  eventos: readonly NoiteDoPrestador[],
  presencas: readonly PresencaDeEvento[],
  hoje: Dia,
) {
  const dela = trabalhosDe(prestadorId, eventos, presencas)
  // Built from all months and not from doMes, so a night is not taken as missed because its
  // attendance carries a date in another month.
  const veio = new Set(dela.map(p => p.eventoId))
  // The month is matched as the opening text of the date, so mes must be written exactly as data
  // begins. An attendance without a date is in no month.
  const doMes = dela.filter(p => p.data?.startsWith(mes))
  const devidas = noitesCobradas(prestadorId, eventos, veio, hoje).filter(e => e.data.startsWith(mes))
  const faltas = devidas.filter(e => !veio.has(e.id))
  const trabalhos = doMes.map(
    (p): LinhaDoExtrato => ({
      data: p.data,
      localNome: p.localNome,
      funcao: p.funcao,
      tipo: 'trabalhou',
      entradaEm: p.entradaEm,
      saidaEm: p.saidaEm ?? null,
      semSaida: semSaida(p),
      foraDaEscala: !!p.foraDaEscala,
      diariaCentavos: valor(p.diariaCentavos),
      pagamento: situacaoDoPagamentoDaPresenca(p),
    }),
  )
  // Absences join the worked nights with a zero rate, and the whole is sorted by date, then by
  // venue name.
  const linhas: LinhaDoExtrato[] = [
    ...trabalhos,
    ...faltas.map(
      (e): LinhaDoExtrato => ({
        data: e.data,
        localNome: e.localNome,
        funcao: e.escalados.find(escalado => escalado.prestadorId === prestadorId)?.funcao ?? '',
        tipo: 'faltou',
        entradaEm: null,
        saidaEm: null,
        semSaida: false,
        foraDaEscala: false,
        diariaCentavos: 0,
      }),
    ),
  ].sort((a, b) => compararValores(a.data, b.data) || compararTexto(a.localNome, b.localNome))
  const totalCentavos = somarDiarias(trabalhos)
  // Any situation other than 'pago' stays in aReceberCentavos: rates of 12000 and 15000 with only
  // the first paid give 27000 in total, 12000 paid and 15000 to receive.
  const pagoCentavos = somarDiarias(trabalhos.filter(l => l.pagamento === 'pago'))
  // trabalhadas includes extras, while taxaMes looks only at owed nights, so trabalhadas and
  // faltas together need not match the base of the rate.
  return {
    mes,
    linhas,
    trabalhadas: trabalhos.length,
    faltas: faltas.length,
    extras: trabalhos.filter(l => l.foraDaEscala).length,
    semSaida: trabalhos.filter(l => l.semSaida).length,
    totalCentavos,
    pagoCentavos,
    aReceberCentavos: totalCentavos - pagoCentavos,
    taxaMes: porcento(devidas.length - faltas.length, devidas.length),
  }
}

export type ExtratoDoMes = ReturnType<typeof extratoDoMesDoPrestador>
