/*
 * Provides the reason field used by the archiving and cancellation windows, together with the rule
 * that enables their buttons.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { MOTIVO } from '../../envelope/constantes'
import { RotuloComApoio } from './JanelaDoDocumento'

interface Props {
  nome: string
  valor: string
  aoMudar: (texto: string) => void
  placeholder: string
  linhas: number
}

/**
 * Counts without outer spaces, while the field's counter shows the raw length, so spaces alone
 * raise the counter but never satisfy a positive minimum.
 */
export const motivoServe = (motivo: string): boolean => motivo.trim().length >= MOTIVO.minimo

export const MotivoObrigatorio = ({ nome, valor, aoMudar, placeholder, linhas }: Props) => (
  <CampoForm label={<RotuloComApoio nome={nome} apoio={`obrigatório · ${valor.length}/${MOTIVO.maximo}`} />}>
    <CaixaDeTexto rows={linhas} maxLength={MOTIVO.maximo} placeholder={placeholder} value={valor} aoMudar={aoMudar} />
  </CampoForm>
)
