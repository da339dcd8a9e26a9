/*
 * Shows a proposal's presentation in a sandboxed iframe and turns the messages it posts into
 * reading reports for `enviar`. A window listener takes each message to a forwarder, which is
 * created once per mount together with the session that marks its reports. The full-screen button
 * acts on that same iframe.
 */
import { Maximize } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'
import { caminhoDaApresentacao } from './caminhoDaProposta'
import { novaSessaoDeLeitura, type RelatoDeLeitura, repassadorDeLeituras } from './relatoDeLeitura'

interface Props {
  orgId: string
  propostaId: string
  token: string
  enviar: (relato: RelatoDeLeitura & { sessao: string }) => Promise<unknown>
}

export function ApresentacaoNoLink({ orgId, propostaId, token, enviar }: Props) {
  const quadro = useRef<HTMLIFrameElement>(null)
  // The function is passed uncalled, so React runs it on the first render and later renders keep
  // the same session.
  const [sessao] = useState(novaSessaoDeLeitura)
  // Holds the `enviar` of the first render; a different function passed later is not picked up.
  const [repassar] = useState(() => repassadorDeLeituras(relato => enviar({ ...relato, sessao })))

  useEffect(() => {
    const receber = ({ source, data }: MessageEvent) => {
      // `message` events can come from other windows too, so only those from this iframe pass. The
      // sandbox lacks `allow-same-origin`, which makes the frame's origin opaque; the window is
      // compared instead. The first test keeps a null `source` from matching a null
      // `contentWindow`.
      if (source && source === quadro.current?.contentWindow) void repassar(data)
    }
    addEventListener('message', receber)
    // Removal needs the very function that was added.
    return () => removeEventListener('message', receber)
  }, [repassar])

  // The browser may reject the request; the rejection ends as a console warning and the page goes
  // on.
  const telaCheia = () =>
    quadro.current?.requestFullscreen().catch(erro => console.warn('tela cheia recusada pelo navegador', erro))

  return (
    <section aria-labelledby="a-apresentacao" className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-3">
        <h2 id="a-apresentacao" className="font-semibold text-slate-900">
          A apresentação
        </h2>
        {/* No iPhone, só um vídeo ocupa a tela inteira. */}
        {document.fullscreenEnabled && (
          <Botao variante="secundario" icone={<Maximize aria-hidden size={16} />} onClick={telaCheia}>
            Tela cheia
          </Botao>
        )}
      </div>
      <p className="text-sm text-slate-600 sm:hidden">Toque num slide para o ler, e vire o celular.</p>
      <iframe
        ref={quadro}
        title="Apresentação da proposta"
        src={caminhoDaApresentacao(orgId, propostaId, token)}
        sandbox="allow-scripts allow-modals"
        allow="fullscreen"
        referrerPolicy="no-referrer"
        className="h-[70dvh] w-full rounded-lg border border-slate-200 bg-slate-100 max-sm:-mx-5 max-sm:w-[calc(100%+2.5rem)] max-sm:rounded-none"
      />
      <p className="text-sm text-slate-600">
        Para guardar uma cópia, use “Imprimir ou salvar PDF” no alto da apresentação.
      </p>
    </section>
  )
}
