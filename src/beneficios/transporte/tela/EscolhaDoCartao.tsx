/*
 * Offers the card systems in a select, plus an option for not choosing one; that option reaches
 * aoMudar as null, and a null or missing sistema shows it selected again.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SISTEMAS_DE_CARTAO } from '../cartoes'

interface Props {
  rotulo: string
  /** Como se chama a opção de não escolher. */
  automatico: string
  sistema: string | null | undefined
  aoMudar: (sistema: string | null) => void
  className?: string
}

export const EscolhaDoCartao = ({ rotulo, automatico, sistema, aoMudar, className }: Props) => (
  <CampoForm label={rotulo} className={className}>
    <Selecao
      value={sistema ?? ''}
      aoEscolher={valor => aoMudar(valor || null)}
      vazio={automatico}
      opcoes={SISTEMAS_DE_CARTAO}
    />
  </CampoForm>
)
