/*
 * Compares the fares read from the official file with the table in use, and writes the chosen ones
 * into it. sugerirTarifas first judges the age of the file, which may stop the process or leave a
 * warning, then proposes one price per mode. aplicarSugestoesDeTarifa takes suggestions of that
 * kind and returns a new table. When erro is set the list of suggestions is empty.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { LugarDaTarifa, ModoDeTransporte, TarifaVt } from '../../tipos'
import { tarifaQueOFeedAtualiza } from '../tarifas'
import type { FeedDeTarifas } from './fontes'
import type { TarifaDoFeed } from './lerFeed'

const DIAS_ATE_ENVELHECER = 90
/** Em um ano, a passagem já subiu. */
const DIAS_ATE_RECUSAR = 365
const VARIACAO_TOLERADA_PCT = 25

export interface SugestaoDeTarifa {
  modo: ModoDeTransporte
  nome: string
  precoCentavos: number
  linhas: number
  atualCentavos: number
  variacaoPct: number
  suspeita: boolean
  /** Vazio, vira uma linha nova. */
  tarifaId: string
}

/**
 * erro blocks the suggestions; aviso comes with exigeConferencia and lets them through for a
 * person to check.
 */
interface Ressalva {
  erro?: string
  aviso?: string
  /** Nada vem marcado. */
  exigeConferencia?: true
}

export interface SugestoesDoFeed extends Ressalva {
  dataFeed: Dia | null
  diasDeIdade: number | null
  encontradas: number
  sugestoes: SugestaoDeTarifa[]
}

type Validade = Partial<Pick<FeedDeTarifas, 'validoDe' | 'validoAte'>>

function ressalvaDaIdade(dataFeed: Dia | null, hoje: Dia, { validoDe, validoAte }: Validade): Ressalva {
  const dias = diasEntre(dataFeed, hoje)
  if (dias === null)
    return {
      aviso:
        'O arquivo oficial não diz de quando é, e nada vem marcado: confira o preço no site oficial antes de marcar.',
      exigeConferencia: true,
    }
  if (dias <= DIAS_ATE_ENVELHECER) return {}
  // Days are compared as text, which works because year, month and day come in that order. A
  // missing start counts as today, but a missing end means no declared validity.
  const valeHoje = !!validoAte && (validoDe ?? hoje) <= hoje && hoje <= validoAte
  if (!valeHoje || dias > DIAS_ATE_RECUSAR)
    return {
      erro: `O arquivo publicado está com ${dias} dias — velho demais para virar valor de folha. Confira a tarifa na fonte e digite à mão.`,
    }
  return {
    aviso: `O arquivo oficial mais recente é de ${diaBr(dataFeed)} (${dias} dias). A prefeitura declara que ele vale até ${diaBr(validoAte)}, mas, por ser antigo, nada vem marcado: confira o preço no site oficial antes de marcar.`,
    exigeConferencia: true,
  }
}

/** O preço do modo é o que mais linhas cobram; no empate, o menor. */
function sugestaoDoModo(doModo: readonly TarifaDoFeed[], tabela: readonly TarifaVt[]): SugestaoDeTarifa {
  // Lines add up by price, not by fare: two fares at 470 with 100 and 150 lines weigh 250 and beat
  // one at 500 with 200.
  const pesos = new Map<number, number>()
  for (const { precoCentavos, linhas } of doModo) pesos.set(precoCentavos, (pesos.get(precoCentavos) ?? 0) + linhas)
  const pesoDe = ({ precoCentavos }: TarifaDoFeed) => pesos.get(precoCentavos)!
  const eleita = [...doModo].sort(
    (a, b) => pesoDe(b) - pesoDe(a) || a.precoCentavos - b.precoCentavos || b.linhas - a.linhas,
  )[0]!
  const { modo, nome, precoCentavos } = eleita
  const atual = tarifaQueOFeedAtualiza(tabela, modo)
  const atualCentavos = inteiroPositivo(atual?.valorCentavos)
  // The inner || 0 turns the -0 that comes from rounding a tiny fall into 0. With no current price
  // the change is 0, so a new fare is not suspect.
  const variacaoPct = atualCentavos ? Math.round(((precoCentavos - atualCentavos) * 100) / atualCentavos) || 0 : 0
  return {
    modo,
    nome,
    precoCentavos,
    linhas: pesoDe(eleita),
    atualCentavos,
    variacaoPct,
    suspeita: Math.abs(variacaoPct) > VARIACAO_TOLERADA_PCT,
    tarifaId: atual?.id ?? '',
  }
}

export function sugerirTarifas(
  lidas: readonly TarifaDoFeed[],
  tabela: readonly TarifaVt[],
  dataFeed: Dia | null,
  hoje: Dia,
  validade: Validade = {},
): SugestoesDoFeed {
  // Fares without a price still count in encontradas but cannot become a suggestion, and a file
  // with nothing else gives the error.
  const comPreco = lidas.filter(({ precoCentavos }) => precoCentavos > 0)
  const ressalva = comPreco.length
    ? ressalvaDaIdade(dataFeed, hoje, validade)
    : { erro: 'O arquivo da prefeitura não trouxe tarifas desta vez.' }
  const modos = ressalva.erro ? [] : [...new Set(comPreco.map(({ modo }) => modo))]
  const sugestoes = modos
    .map(modo =>
      sugestaoDoModo(
        comPreco.filter(tarifa => tarifa.modo === modo),
        tabela,
      ),
    )
    .sort((a, b) => b.linhas - a.linhas)
  return { dataFeed, diasDeIdade: diasEntre(dataFeed, hoje), encontradas: lidas.length, sugestoes, ...ressalva }
}

/** A linha que a prefeitura criou e alguém desmarcou continua com o id dela. */
function idLivre(desejado: string, tabela: readonly TarifaVt[]): string {
  // If tar-onibus-470 is taken, tar-onibus-470-2 is tried, then -3.
  let id = desejado
  for (let n = 2; tabela.some(tarifa => tarifa.id === id); n++) id = `${desejado}-${n}`
  return id
}

export function aplicarSugestoesDeTarifa(
  tabela: readonly TarifaVt[],
  escolhidas: readonly SugestaoDeTarifa[],
  agoraISO: string,
  lugar?: LugarDaTarifa,
): TarifaVt[] {
  const conferidoEm = agoraISO.slice(0, 10)
  const nova = [...tabela]
  for (const { tarifaId, modo, nome, precoCentavos: valorCentavos } of escolhidas) {
    // A tarifaId no longer in the table gives -1, and the price becomes a new row instead of being
    // lost.
    const i = tarifaId ? nova.findIndex(({ id }) => id === tarifaId) : -1
    // The row is replaced by a copy, so the table passed in stays as it was.
    if (i >= 0) nova[i] = { ...nova[i]!, valorCentavos, conferidoEm }
    else
      nova.push({
        id: idLivre(`tar-${modo}-${valorCentavos}`, nova),
        nome,
        modo,
        valorCentavos,
        atualizaPeloFeed: true,
        conferidoEm,
        ...(lugar && { abrangencia: { ...lugar } }),
      })
  }
  return nova
}
