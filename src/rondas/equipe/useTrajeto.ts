/*
 * Loads the recorded track of one person for a chosen period and works out from it the grouped
 * line, the path along the streets and the stops. A search reads the stored points by person and
 * day, cuts them to the chosen hours and only then replaces the one state held here; the rest is
 * derived from that state. The search does not check the period itself, so erroNoPeriodo is the
 * check to run before it.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import { DIAS_DO_RASTRO } from '@/comunicacao/posicao/historico'
import { diasEntre } from '@/data/calendario/dias'
import { hoje, paraMs } from '@/data/calendario/fuso'
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { Posicao } from '@/data/mapa/posicao'
import type { PontoAgrupado } from '@/data/mapa/rastro'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { instanteDaHora } from '../baseamento/janelas'
import { leiturasEmOrdem, paradasDoTrajeto } from './trajeto/linhaDoTempo'
import type { ParadaDaArea } from './trajeto/paradas'
import type { PeriodoDoTrajeto } from './trajeto/relatorioDeTrajeto'

export interface TrajetoDaPessoa {
  uid: string
  nome: string
  periodo: PeriodoDoTrajeto
  pontos: readonly PontoDoRastro[]
  linha: readonly PontoAgrupado[]
  nasVias: readonly Posicao[] | null
  paradas: readonly ParadaDaArea[]
}

export const periodoDeHoje = (): PeriodoDoTrajeto => ({
  dia: hoje(),
  diaAte: hoje(),
  horaDe: '00:00',
  horaAte: '23:59',
})

/**
 * Gives the first message that applies, or an empty string when the period is acceptable. Both
 * days must be filled before diasEntre runs, which is what its non-null assertion relies on.
 */
export function erroNoPeriodo({ dia, diaAte }: PeriodoDoTrajeto): string {
  if (!dia || !diaAte) return 'Escolha os dias do trajeto.'
  if (diaAte < dia) return 'A data final vem antes da inicial.'
  return diasEntre(dia, diaAte)! > DIAS_DO_RASTRO
    ? `O histórico guarda ${DIAS_DO_RASTRO} dias — escolha um período menor.`
    : ''
}

/** Das horas escolhidas, na ordem em que aconteceram. */
export function pontosDoPeriodo(
  pontos: readonly PontoDoRastro[],
  { dia, diaAte, horaDe, horaAte }: PeriodoDoTrajeto,
): PontoDoRastro[] {
  const de = instanteDaHora(dia, horaDe || '00:00')
  // The extra 59,999 ms carry the end to the last millisecond of its minute, so a point taken at
  // 23:59:30 still falls inside a period that ends at 23:59.
  const ate = instanteDaHora(diaAte, horaAte || '23:59') + 59_999
  return leiturasEmOrdem(pontos).filter(({ em }) => {
    const quando = paraMs(em)!
    return quando >= de && quando <= ate
  })
}

const SEM_PONTOS = 'Nenhum ponto de rastro nesse período — o app de campo estava fechado ou sem GPS.'
const NAO_LEU = 'Erro ao buscar o rastro (se acabou de atualizar, o índice pode estar sendo criado — tente em 2 min).'

type Lido = Pick<TrajetoDaPessoa, 'uid' | 'nome' | 'periodo' | 'pontos'>
/**
 * One shared array keeps the same reference between renders while nothing is loaded; a new empty
 * array each time would make the memo of the stops run again on every render.
 */
const NENHUM: readonly PontoDoRastro[] = []

/** O caminho de uma pessoa. Um pedido que falha deixa no mapa o que já estava. */
export function useTrajeto() {
  const [lido, setLido] = useState<Lido | null>(null)
  const pontos = lido?.pontos ?? NENHUM
  const chave = lido && `equipe:${lido.uid}:${Object.values(lido.periodo).join(':')}`
  const { linha, nasVias } = useTrilhaNasVias(chave, pontos)
  const paradas = useMemo(() => paradasDoTrajeto(pontos), [pontos])
  const trajeto = useMemo(
    (): TrajetoDaPessoa | null => lido && { ...lido, linha, nasVias, paradas },
    [lido, linha, nasVias, paradas],
  )

  async function buscar(uid: string, nome: string, periodo: PeriodoDoTrajeto): Promise<void> {
    // The query narrows by whole days, and the hours are cut afterwards in memory. They bound one
    // continuous stretch, not a daily window: 22:00 on one day to 06:00 on the next keeps the
    // whole night.
    const guardados = await lerUmaVez(
      'equipe_rastro',
      onde('uid', '==', uid),
      onde('dia', '>=', periodo.dia),
      onde('dia', '<=', periodo.diaAte),
    ).catch(() => {
      throw new Error(NAO_LEU)
    })
    const doPeriodo = pontosDoPeriodo(guardados, periodo)
    if (!doPeriodo.length) throw new Error(SEM_PONTOS)
    setLido({ uid, nome, periodo, pontos: doPeriodo })
  }
  return { trajeto, buscar, esquecer: () => setLido(null) }
}
