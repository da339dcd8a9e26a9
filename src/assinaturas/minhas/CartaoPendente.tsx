/*
 * Draws one document waiting for an answer: what is asked, who sent it, the deadline and the
 * button that opens it. The button is a real link, but its click is taken over and goes through
 * abrirParaAssinar with the envelope id, under the busy flag and error wording of useGravacao.
 * When the stored link does not pass linkDeAssinaturaSeguro, a text takes the button's place.
 */
import { Clock } from 'lucide-react'
import type { MouseEvent } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BotaoDeLink } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { mensagemDoLink } from '@/sessao/erros/frases'
import type { DocumentoPendente } from '../contratos'
import { abrirParaAssinar } from './abrirParaAssinar'
import { linkDeAssinaturaSeguro, ROTULOS_DO_PEDIDO, type TextoDoPrazo, textoDoPrazo } from './caixa'

/**
 * Keyed by the tones of TextoDoPrazo, so a tone added there without a colour here does not
 * compile.
 */
const CORES: Readonly<Record<TextoDoPrazo['tom'], string>> = {
  vencido: 'text-red-700',
  urgente: 'text-amber-800',
  normal: 'text-slate-600',
}

interface Props {
  documento: DocumentoPendente
  agora: number
}

export function CartaoPendente({ documento, agora }: Props) {
  const { envelopeId, titulo, remetente, enviadoEm, prazoEm, modo, link } = documento
  const { gravar: abrir, gravando: abrindo } = useGravacao({ frase: mensagemDoLink })
  // Measured from the `agora` given by the parent, not from a clock of its own. An empty result
  // leaves the deadline line out.
  const prazo = textoDoPrazo(prazoEm, agora)
  const endereco = linkDeAssinaturaSeguro(link)

  function aoTocar(evento: MouseEvent) {
    // Has to run during the event itself, before any waiting, or the browser would also follow the
    // href. The href still serves the browser's own ways of opening a link, such as its context
    // menu.
    evento.preventDefault()
    void abrir(async () => {
      await abrirParaAssinar(envelopeId)
      return ''
    })
  }

  return (
    <Cartao className="flex flex-col gap-2">
      <div>
        <Selo semPonto>{ROTULOS_DO_PEDIDO[modo]}</Selo>
      </div>
      <h4 className="font-semibold break-words text-slate-900">{titulo}</h4>
      <p className="text-sm break-words text-slate-600">
        {remetente ? `Enviado por ${remetente}` : 'Enviado pela empresa'}
        {enviadoEm && diaBr(enviadoEm) && ` em ${diaBr(enviadoEm)}`}
      </p>
      {prazo && (
        <p className={juntarClasses('flex items-center gap-1.5 text-sm font-medium', CORES[prazo.tom])}>
          <Clock aria-hidden size={16} className="shrink-0" />
          {prazo.texto}
        </p>
      )}
      {endereco ? (
        <BotaoDeLink
          variante="primario"
          href={endereco}
          aria-disabled={abrindo}
          className="min-h-12 w-full text-base!"
          onClick={aoTocar}
        >
          {modo === 'assinatura' ? 'Assinar agora' : 'Abrir e responder'}
        </BotaoDeLink>
      ) : (
        <p className="text-sm text-amber-800">
          O link deste documento não está disponível aqui. Use o que chegou no seu e-mail ou WhatsApp, ou peça outro ao
          RH.
        </p>
      )}
    </Cartao>
  )
}
