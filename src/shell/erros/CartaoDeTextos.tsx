/*
 * Shows the texts rescued from a failed screen in a fixed corner card, where they can be selected,
 * copied together or dismissed. It keeps no texts itself: the parent owns the list and removes the
 * card through aoFechar.
 */
import { Copy, X } from 'lucide-react'
import { useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { TextoResgatado } from './textosResgatados'

interface Props {
  /**
   * rotulo may be empty; the value is then shown and copied without a label.
   */
  textos: readonly TextoResgatado[]
  aoFechar: () => void
}

/**
 * One text per line: rotulo 'Relato' with valor 'Portão 3' becomes 'Relato: Portão 3', and without
 * a rotulo just 'Portão 3'.
 */
const emLinhas = (textos: readonly TextoResgatado[]) =>
  textos.map(({ rotulo, valor }) => (rotulo ? `${rotulo}: ${valor}` : valor)).join('\n')

/** O que a pessoa tinha escrito na tela que falhou, à mão para colar de volta. */
export function CartaoDeTextos({ textos, aoFechar }: Props) {
  const [copiado, setCopiado] = useState(false)
  // The button says 'Copiado!' only if copiarTexto resolves to true; on false it keeps offering to
  // copy.
  const copiar = async () => setCopiado(await copiarTexto(emLinhas(textos)))
  return (
    <section
      aria-label="O que você tinha escrito"
      className="camada-aviso fixed right-3 bottom-3 flex max-h-[45dvh] w-[min(26rem,calc(100vw-1.5rem))] flex-col rounded-lg border border-slate-200 bg-white shadow-xl"
    >
      <div className="flex items-center gap-2 border-b border-slate-200 py-1.5 pr-1.5 pl-4">
        <h3 className="min-w-0 flex-1 text-sm font-semibold text-slate-900">O que você tinha escrito</h3>
        <BotaoIcone title="Fechar" onClick={aoFechar}>
          <X aria-hidden size={18} />
        </BotaoIcone>
      </div>
      <dl className="min-h-0 flex-1 overflow-y-auto px-4 py-3 text-sm leading-5 select-text">
        {textos.map(({ rotulo, valor }, i) => (
          <div key={i} className="not-first:mt-2">
            {rotulo && <dt className="text-xs text-slate-600">{rotulo}</dt>}
            <dd className="break-words whitespace-pre-wrap text-slate-900">{valor}</dd>
          </div>
        ))}
      </dl>
      <div className="border-t border-slate-200 px-4 py-2.5">
        <Botao variante="secundario" icone={<Copy aria-hidden size={16} />} onClick={copiar}>
          {copiado ? 'Copiado!' : 'Copiar tudo'}
        </Botao>
      </div>
    </section>
  )
}
