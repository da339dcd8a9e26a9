import type { CamposDe } from '@nuvem/comum/colecoes'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useAuth } from '@/sessao/contexto'
import { mudaOsAjustes } from '../direitos'
import type { EventosConfig } from '../tipos'

/** Quem muda os ajustes de eventos, e como: só a diferença vai ao servidor, e o que um colega mudou fica. */
export function useGravarConfig(documento: 'eventos' | 'eventos_modelos' = 'eventos') {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const salvar = (
    antes: object,
    agora: CamposDe<`config/${typeof documento}`>,
    feito: string,
    oQueSeFazia = 'salvar',
  ) =>
    gravar(async () => {
      await gravarEdicao('config', documento, antes, agora, { criar: true })
      return feito
    }, oQueSeFazia)
  return {
    podeMudar: !!ator && mudaOsAjustes(ator),
    quem: ator?.perfil?.nome || 'Coordenação',
    salvar,
    gravar,
    gravando,
  }
}

export interface PropsDosAjustes {
  cfg: EventosConfig
}
