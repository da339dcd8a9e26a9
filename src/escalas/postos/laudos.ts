import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Posto, ValoresDoRisco } from '../tipos'

/** Um laudo novo pede vistoria e engenheiro: avisa-se com folga. */
export const DIAS_DE_AVISO_DO_LAUDO = 60

const ESTADOS = ['vencido', 'sem-validade', 'vencendo'] as const

export interface LaudoEmAtencao {
  posto: Posto
  estado: (typeof ESTADOS)[number]
  /** De hoje até a validade; 0 quando não há. */
  dias: number
}

type Risco = Partial<ValoresDoRisco> | null | undefined

export const pagaAdicional = (risco: Risco): boolean =>
  Number(risco?.insalubridadePct) > 0 || risco?.adicionalPericulosidade === true

/** Sem adicional não se cobra laudo; o que existe vence do mesmo jeito, pois é ele que prova que nada é devido. */
export const laudosDosPostosEmAtencao = (
  postos: readonly Posto[],
  riscos: ReadonlyMap<string, Risco>,
  hoje: Dia,
): LaudoEmAtencao[] =>
  postos
    .filter(postoAtivo)
    .flatMap((posto): LaudoEmAtencao[] => {
      const risco = riscos.get(posto.id)
      const dias = diasEntre(hoje, risco?.laudo?.validoAte)
      if (dias === null) return pagaAdicional(risco) ? [{ posto, estado: 'sem-validade', dias: 0 }] : []
      return dias > DIAS_DE_AVISO_DO_LAUDO ? [] : [{ posto, estado: dias < 0 ? 'vencido' : 'vencendo', dias }]
    })
    .sort((a, b) => ESTADOS.indexOf(a.estado) - ESTADOS.indexOf(b.estado) || a.dias - b.dias)

export const textoDoLaudo = ({ estado }: LaudoEmAtencao, validoAte: Dia | undefined): string =>
  ({
    vencido: `laudo vencido em ${diaBr(validoAte)}`,
    'sem-validade': 'adicional sem laudo com validade',
    vencendo: `laudo vence em ${diaBr(validoAte)}`,
  })[estado]
