import { type ComponentProps, use } from 'react'
import { Botao } from '../pagina/Botao'
import { SaidaDaJanela } from './saidaDaJanela'

type Props = Omit<ComponentProps<typeof Botao>, 'onClick'> & {
  /** Sem isto, fecha a janela em que está. */
  onClick?: () => void
}

/** Larga o que se fazia numa janela, perguntando antes pelo que se digitou nela. */
export function BotaoCancelar({ onClick, variante = 'secundario', children = 'Cancelar', ...resto }: Props) {
  const sair = use(SaidaDaJanela)
  return (
    <Botao variante={variante} {...resto} onClick={() => sair(onClick)}>
      {children}
    </Botao>
  )
}
