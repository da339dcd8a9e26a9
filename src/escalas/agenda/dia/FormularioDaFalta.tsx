/*
 * Collects an absence for a whole shift: the reason, a remark and whether it must wait for
 * approval. The three values live in one FaltaPedida held here, and reach the caller through
 * aoLancar only after errosDaFalta has been consulted. The recording happens outside, and gravando
 * comes back to lock the submit button meanwhile.
 */
import { useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { MOTIVOS_DE_AUSENCIA } from '../../jornada/motivosDeAusencia'
import { errosDaFalta, type FaltaPedida } from './gravarNoDia'

// Férias e folga têm o seu próprio lançamento, e aqui a falta é do turno inteiro.
const MOTIVOS = MOTIVOS_DE_AUSENCIA.filter(({ id, soDeHoras }) => !soDeHoras && id !== 'ferias' && id !== 'folga')

interface Props {
  /** Passou da hora dela sem uma batida, e quase nunca há outro motivo. */
  naoVeio: boolean
  /** Quem trabalha por diária não a tem. */
  temFolha: boolean
  /**
   * Only sets how the approval box starts: ticked for someone who cannot approve, clear for
   * someone who can.
   */
  podeAprovar: boolean
  gravando: boolean
  aoLancar: (falta: FaltaPedida) => void
  aoCancelar: () => void
}

export function FormularioDaFalta({ naoVeio, temFolha, podeAprovar, gravando, aoLancar, aoCancelar }: Props) {
  // The props are read just once, when the form is mounted. If naoVeio or podeAprovar changes
  // while it is open, what the user has already filled in stays.
  const [falta, setFalta] = useState<FaltaPedida>({
    motivo: naoVeio ? 'falta' : '',
    observacao: '',
    precisaDeAprovacao: !podeAprovar,
  })
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaFalta(falta))
  // Merges over the falta of the current render, so two calls within the same event would lose the
  // first change. Each field calls it once, with its own key.
  const mudar = (mudanca: Partial<FaltaPedida>) => setFalta({ ...falta, ...mudanca })
  return (
    <form
      className="flex flex-col gap-3.5"
      onSubmit={evento => {
        // Without this the browser would submit the form by itself and reload the page.
        evento.preventDefault()
        // A truthy result from cobrarErros means there are errors, and the absence does not leave
        // the form.
        if (!cobrarErros()) aoLancar(falta)
      }}
    >
      <CampoForm label="Motivo" required error={erros.motivo}>
        <Selecao
          value={falta.motivo}
          aoEscolher={motivo => mudar({ motivo })}
          vazio="Escolha o motivo"
          opcoes={MOTIVOS}
        />
      </CampoForm>
      <CampoForm
        label="Observação"
        error={erros.observacao}
        hint="Depois de lançada, só o DP lê o motivo e a observação."
      >
        <CaixaDeTexto rows={2} maxLength={500} value={falta.observacao} aoMudar={observacao => mudar({ observacao })} />
      </CampoForm>
      <LinhaDeMarcar
        checked={falta.precisaDeAprovacao}
        aoMudar={precisaDeAprovacao => mudar({ precisaDeAprovacao })}
        detalhe={`${temFolha ? 'Enquanto não for aprovada, a folha segue o ponto. ' : ''}A vaga abre do mesmo jeito.`}
      >
        Precisa de aprovação
      </LinhaDeMarcar>
      <div className="flex justify-end gap-2">
        <Botao variante="secundario" onClick={aoCancelar}>
          Cancelar
        </Botao>
        <Botao type="submit" disabled={gravando}>
          Lançar a falta
        </Botao>
      </div>
    </form>
  )
}
