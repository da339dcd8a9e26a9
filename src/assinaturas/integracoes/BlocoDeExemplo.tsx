/*
 * Shows a sample text under its title, in a box that scrolls sideways, with a button that copies
 * exactly the text shown.
 */
import { BotaoCopiar } from '@/data/ui/pagina/BotaoCopiar'

/**
 * The box is focusable, so it takes the title as its accessible name.
 */
export const BlocoDeExemplo = ({ titulo, texto }: { titulo: string; texto: string }) => (
  <div className="min-w-0">
    <div className="flex flex-wrap items-center justify-between gap-2">
      <h4 className="text-sm font-medium text-slate-900">{titulo}</h4>
      <BotaoCopiar texto={texto} />
    </div>
    <section
      aria-label={titulo}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: quem usa o teclado também tem de a rolar
      tabIndex={0}
      className="mt-2 overflow-x-auto rounded-md bg-slate-100 p-3 text-xs leading-5"
    >
      <pre>{texto}</pre>
    </section>
  </div>
)
