import { Hammer } from 'lucide-react'
import { Selo } from '@/data/ui/avisos/Selo'

/** O lugar de uma tela que ainda não existe: diz isso, em vez de parecer vazia. */
export const PaginaEmConstrucao = ({ titulo }: { titulo: string }) => (
  <section className="mx-auto flex max-w-lg flex-col items-center gap-4 px-6 py-20 text-center">
    <Hammer aria-hidden="true" className="size-10 text-slate-400" />
    <h2 className="text-lg font-semibold text-slate-900">{titulo}</h2>
    <p className="text-sm text-balance text-slate-600">Este módulo está na fila de desenvolvimento (Fase 2).</p>
    <Selo tom="atencao"> Em Construção</Selo>
  </section>
)
