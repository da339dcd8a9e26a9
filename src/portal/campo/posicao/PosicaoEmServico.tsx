import { useCompartilharPosicao } from '@/comunicacao/posicao/useCompartilharPosicao'
import { useEmServico } from './useEmServico'

/** Não desenha nada: a central vê no mapa quem está em serviço, em qualquer tela do celular. */
export function PosicaoEmServico() {
  useCompartilharPosicao(!!useEmServico())
  return null
}
