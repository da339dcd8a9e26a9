/*
 * Provides the dialog used to save an item into a draft. The caller supplies the fields, the
 * current problem and the `gravar` call; the dialog decides when to run it, shows what went wrong
 * and closes only after a successful save.
 */
import { type ReactNode, useState } from 'react'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { AvisoDaCentral, useAcaoDaCentral } from '../pecas/acoes'

const SEM_SESSAO = 'Sessão de contador não encontrada — entre de novo.'

interface Props {
  titulo: string
  rotulo?: string
  oQueSeFaz?: string
  /** O que impede de guardar; só se diz a quem tenta. */
  problema: string | null
  gravar: () => Promise<unknown>
  aoGuardar?: () => void
  aoFechar: () => void
  children: ReactNode
}

/** A janela de tudo o que grava um item num rascunho. */
export function JanelaDoItem(props: Props) {
  const { rotulo = 'Guardar no rascunho', oQueSeFaz = 'gravar no rascunho', aoFechar } = props
  const { contador } = useAuth()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const [tentou, setTentou] = useState(false)
  // The caller's problem takes precedence over the missing session, so only one message shows at a
  // time.
  const problema = props.problema ?? (contador ? null : SEM_SESSAO)
  // The attempt is marked before anything else, since that is what makes the problem visible. If
  // `rodar` returns a falsy value the window stays open with what was typed; on success
  // `aoGuardar` runs before the window closes.
  async function guardar() {
    setTentou(true)
    if (problema || !(await rodar('guardar', props.gravar, oQueSeFaz))) return
    props.aoGuardar?.()
    aoFechar()
  }
  // After the first attempt the message follows `problema` on each render, so it disappears once
  // the fields are corrected, without another click.
  return (
    <Janela open title={props.titulo} aoFechar={aoFechar} principal={{ rotulo, gravando: !!indo, aoClicar: guardar }}>
      <div className="flex flex-col gap-3 text-sm text-slate-700">
        {props.children}
        <div className="sticky bottom-0 empty:hidden">
          <AvisoDaCentral tom="erro">{(tentou && problema) || erro}</AvisoDaCentral>
        </div>
      </div>
    </Janela>
  )
}

export const CampoDaJustificativa = (props: { rotulo?: string; valor: string; mudar: (texto: string) => void }) => (
  <CampoForm label={props.rotulo ?? 'Justificativa (opcional)'}>
    <CaixaDeTexto rows={2} maxLength={2_000} value={props.valor} aoMudar={texto => props.mudar(texto)} />
  </CampoForm>
)
