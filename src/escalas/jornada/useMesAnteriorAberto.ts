/*
 * Tells whether the payroll of the month before today is still open for a person, reading the
 * closings of that month only when asked to and when the user may read the whole collection. The
 * answer has three states, and null must not be taken for closed. The reason for a doubt comes
 * apart from it, for the screen to show.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { type FolhaFechada, folhaFechadaVigente } from '@/folha/folhaFechada'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { competenciaAnteriorDaData } from './trocaDeEscala'

export interface MesAnteriorAberto {
  /** Nulo enquanto não se sabe, ou quando esta pessoa não pode saber. */
  aberto: (pessoa: FichaComEmpresas | undefined) => boolean | null
  competencia: Mes
  /**
   * Stays empty while the reading is under way, although aberto already answers null; it is filled
   * for a failed reading or a lack of permission.
   */
  motivoDaDuvida: string | null
}

export function useMesAnteriorAberto(olhar: boolean): MesAnteriorAberto {
  const { ator } = useAuth()
  const podeLer = !!ator && leColecaoInteira('folhas_fechadas', ator)
  const competencia = competenciaAnteriorDaData(hoje())
  const lendo = olhar && podeLer
  // Hooks must run on every render, so when there is nothing to read the call remains and receives
  // semColecao instead.
  const { data, carregando, erro } = useCollection<FolhaFechada>(
    lendo ? 'folhas_fechadas' : semColecao,
    onde('competencia', '==', competencia),
  )
  return useMemo(() => {
    const duvida = podeLer
      ? erro && `não consegui ler o fechamento da folha (${erro.message})`
      : 'o fechamento da folha só é visível para RH, Admin e Financeiro'
    return {
      aberto: (pessoa = {}) =>
        lendo && !carregando && !erro
          ? !folhaFechadaVigente(data, competencia, empresaNoMes(pessoa, competencia))
          : null,
      competencia,
      motivoDaDuvida: duvida && `${duvida} — o mês anterior foi contado como aberto`,
    }
  }, [competencia, data, erro, lendo, carregando, podeLer])
}
