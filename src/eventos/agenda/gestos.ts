import type { ComponentType } from 'react'
import type { Ator } from '@/sessao/permissoes/ator'
import { atorPode } from '@/sessao/permissoes/ator'
import { JanelaDaEquipe } from '../escalar/JanelaDaEquipe'
import { DuplicarEvento, EditarEvento } from '../montar/EditarEvento'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import type { Evento } from '../tipos'

export interface PropsDoGesto {
  evento: Evento
  dados: DadosDosEventos
  aoFechar: () => void
}

/** O que se pode fazer com uma noite: um botão no cartão dela, que abre uma janela. */
export interface GestoDoEvento {
  id: string
  rotulo: string
  perigo?: boolean
  /** À vista no cartão; os outros ficam no menu. */
  principal?: true
  quando: (evento: Evento, quem: Ator) => boolean
  Janela: ComponentType<PropsDoGesto>
}

const podeEditar = (_: Evento, quem: Ator): boolean => atorPode(quem, 'editar')

export const GESTOS_DO_EVENTO: readonly GestoDoEvento[] = [
  { id: 'equipe', rotulo: 'Equipe', principal: true, quando: () => true, Janela: JanelaDaEquipe },
  { id: 'editar', rotulo: 'Editar', principal: true, quando: podeEditar, Janela: EditarEvento },
  {
    id: 'duplicar',
    rotulo: 'Duplicar',
    quando: (_, quem) => atorPode(quem, 'inserir'),
    Janela: DuplicarEvento,
  },
]
