/*
 * Loading marks: a spinning icon hidden from screen readers, and a status line that pairs it with
 * a text.
 */
import { LoaderCircle } from 'lucide-react'

export const Girando = () => <LoaderCircle aria-hidden size={16} className="animate-spin motion-reduce:animate-none" />

export const Lendo = ({ texto }: { texto: string }) => (
  <p role="status" className="flex items-center gap-2 py-2 text-sm text-slate-600">
    <Girando /> {texto}
  </p>
)
