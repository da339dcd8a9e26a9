/*
 * Wraps Selecao with UFS as its options and the caller's vazia as the empty choice.
 */
import { UFS } from '@/data/endereco/ufs'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'

export const SelecaoDaUf = comoCampo(({ vazia, ...resto }: PropsDaSelecao & { vazia: string }) => (
  <Selecao {...resto} vazio={vazia} opcoes={UFS} />
))
