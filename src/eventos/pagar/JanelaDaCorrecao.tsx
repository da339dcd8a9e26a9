/*
 * Corrects the value of one diária, with a mandatory reason. Value and reason live in local state
 * until the user confirms; then cobrarErros checks the form and acaoDasDiarias sends the
 * 'corrigir' action with the id of the presence. JanelaDeAcao runs that step through fazer.
 */
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { acaoDasDiarias } from './chamadas'

interface Props {
  presenca: PresencaDeEvento
  aoFechar: () => void
}

export function JanelaDaCorrecao({ presenca, aoFechar }: Props) {
  const { id, prestadorNome, localNome, data } = presenca
  // Read only when the window mounts, so an update to presenca does not overwrite what is being
  // typed. A diária without a value starts at 0.
  const [diariaCentavos, setDiaria] = useState(presenca.diariaCentavos ?? 0)
  const [motivo, setMotivo] = useState('')
  // A reason made only of spaces is refused, though an accepted one is sent exactly as typed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    motivo: !motivo.trim() && 'Explique o motivo da correção.',
  }))
  // With an error in the form it resolves to undefined and sends no request.
  const fazer = async () =>
    cobrarErros() ? undefined : acaoDasDiarias({ acao: 'corrigir', presencaId: id, diariaCentavos, motivo })
  return (
    <JanelaDeAcao
      title="Corrigir o valor da diária"
      subtitulo={`${prestadorNome} · ${localNome} · ${diaBr(data)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Corrigir', oQueSeFazia: 'corrigir a diária', fazer }}
    >
      <CampoForm label="Valor da diária" required>
        <CampoDinheiro valueCents={diariaCentavos} aoMudar={setDiaria} />
      </CampoForm>
      <CampoForm label="Motivo" required error={erros.motivo} hint="Fica gravado na diária.">
        <CampoTexto value={motivo} maxLength={300} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
