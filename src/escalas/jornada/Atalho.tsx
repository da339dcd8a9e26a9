import type { ComponentProps } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'

/** Um valor pronto para o campo ao lado. */
export const Atalho = ({ marcado, ...resto }: { marcado?: boolean } & ComponentProps<'button'>) => (
  <Botao
    variante="escritorio"
    aria-pressed={marcado}
    className="aria-pressed:border-marca-600 aria-pressed:bg-marca-50 aria-pressed:text-marca-700"
    {...resto}
  />
)
