import { SendHorizontal } from 'lucide-react'
import type { KeyboardEvent, ReactNode } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  texto: string
  aoMudar: (texto: string) => void
  aoEnviar: () => void
  enviando?: boolean
  /** O que se escreve é só para a equipe. */
  nota?: boolean
  rotulo?: string
  /** Sem texto, pode haver um anexo a mandar; sem dizer, é preciso escrever. */
  podeEnviar?: boolean
  /** O que vai ao lado do botão de enviar. */
  children?: ReactNode
}

/** Enter envia; Shift+Enter passa à linha de baixo. */
export function CaixaDeEscrever({
  texto,
  aoMudar,
  aoEnviar,
  enviando,
  nota,
  rotulo = 'Escreva a mensagem',
  podeEnviar = texto.trim() !== '',
  children,
}: Props) {
  function aoTeclar(evento: KeyboardEvent<HTMLTextAreaElement>) {
    if (evento.key !== 'Enter' || evento.shiftKey || evento.nativeEvent.isComposing) return
    evento.preventDefault()
    aoEnviar()
  }
  return (
    <div
      data-sem-aviso
      className={juntarClasses('flex flex-col gap-2 border-t border-slate-200 p-3', nota && 'bg-amber-50')}
    >
      <CaixaDeTexto
        rows={2}
        aria-label={rotulo}
        placeholder={rotulo}
        maxLength={4_096}
        value={texto}
        aoMudar={aoMudar}
        onKeyDown={aoTeclar}
        className="resize-none"
      />
      <div className="flex flex-wrap items-center gap-2">
        {children}
        <Botao
          className="ml-auto"
          icone={<SendHorizontal aria-hidden size={16} />}
          disabled={enviando || !podeEnviar}
          onClick={aoEnviar}
        >
          {nota ? 'Guardar a nota' : 'Enviar'}
        </Botao>
      </div>
    </div>
  )
}
