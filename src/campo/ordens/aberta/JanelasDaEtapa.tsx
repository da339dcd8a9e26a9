/*
 * Two dialogs that collect what a stage change needs before an order can move: dates for
 * scheduling, a reason for pausing. Each keeps its fields in local state, keeps the confirm button
 * disabled until they are usable, and hands a movement without its timestamp to the mover prop.
 * The write runs through useGravacao, whose result decides whether the dialog closes. Neither
 * dialog touches the order itself.
 */
import { useState } from 'react'
import { paraMs } from '@/data/calendario/fuso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { DiaEHora, instanteEditado, paraEditar } from '../DiaEHora'
import type { MovimentoDaOrdem } from '../gravarOrdem'
import { MINIMO_DO_MOTIVO, type OrdemServico } from '../ordemDeServico'
import { MOTIVOS_DA_PAUSA, OUTRO_MOTIVO } from './etapas'

interface Props {
  ordem: OrdemServico
  /** Responde se a ordem passou. */
  mover: (movimento: Omit<MovimentoDaOrdem, 'em'>) => Promise<string | null>
  aoFechar: () => void
}

export function JanelaDeAgendar({ ordem, mover, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  // The initialiser runs once, on mount, so a later change to the order does not overwrite what is
  // being typed.
  const [inicio, setInicio] = useState(() => paraEditar(ordem.inicioPrevisto))
  const [fim, setFim] = useState(() => paraEditar(ordem.fimPrevisto))
  const deMs = paraMs(inicio)
  const ateMs = paraMs(fim)
  // Compared only when both dates parse. An end equal to the start is accepted: 08:00 to 08:00
  // passes, 08:00 to 07:59 shows the error and blocks the button.
  const invertidos = deMs !== null && ateMs !== null && ateMs < deMs
  const agendar = () =>
    mover({ para: 'agendada', inicioPrevisto: instanteEditado(inicio), fimPrevisto: instanteEditado(fim) })
  return (
    <Janela
      open
      title="Agendar"
      subtitulo={ordem.numero}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Agendar',
        gravando,
        disabled: deMs === null || ateMs === null || invertidos,
        // Closes only on a truthy result from gravar; otherwise the dialog stays open with the
        // dates still filled in.
        aoClicar: async () => (await gravar(agendar, 'agendar a ordem')) && aoFechar(),
      }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Início" required>
          <DiaEHora rotulo="Início" value={inicio} aoMudar={setInicio} />
        </CampoForm>
        <CampoForm label="Prazo final" required error={invertidos && 'Vem antes do início.'}>
          <DiaEHora rotulo="Prazo final" value={fim} aoMudar={setFim} />
        </CampoForm>
      </div>
    </Janela>
  )
}

export function JanelaDePausar({ ordem, mover, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao()
  const [escolhido, setEscolhido] = useState('')
  const [qual, setQual] = useState('')
  // The free text counts only while the last option is chosen. With OUTRO_MOTIVO and "  Greve  "
  // the reason is "Greve"; after switching to "Fim do turno" the typed text stays in state but is
  // ignored. Trimming comes before the length check, so spaces cannot reach the minimum.
  const motivo = (escolhido === OUTRO_MOTIVO ? qual : escolhido).trim()
  return (
    <Janela
      open
      title="Pausar a execução"
      subtitulo={ordem.numero}
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Pausar',
        gravando,
        disabled: motivo.length < MINIMO_DO_MOTIVO,
        aoClicar: async () => (await gravar(() => mover({ para: 'pausada', motivo }), 'pausar a ordem')) && aoFechar(),
      }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Motivo" required hint="O prazo para de contar até retomar.">
          <Selecao value={escolhido} aoEscolher={setEscolhido} vazio="Escolha" opcoes={MOTIVOS_DA_PAUSA} />
        </CampoForm>
        {escolhido === OUTRO_MOTIVO && (
          <CampoForm label="Qual?" required>
            <CampoTexto maxLength={300} value={qual} aoMudar={setQual} />
          </CampoForm>
        )}
      </div>
    </Janela>
  )
}
