import type { ReactNode } from 'react'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { usePainel } from '../chao/usePainel'
import { MotivoDoCartao } from './linhas'
import { MolduraDoCartao } from './MolduraDoCartao'

interface Props {
  titulo: string
  icone?: ReactNode
  leitura: EstadoDaLeitura
  /** Por que não se mostra nada, nas palavras deste cartão. */
  motivo?: string
}

/** Guarda o lugar do cartão enquanto ele não sabe: vazio, o painel o contaria entre os que não têm novidade. */
export function CartaoEsperando() {
  if (usePainel().modo === 'tv')
    return <div aria-hidden className="h-full animate-esperar rounded-xl bg-(--tv-cartao)" />
  return (
    <div className="cartao -mb-(--folga) grow animate-esperar pb-[calc(--spacing(4)+var(--folga,0px))]">
      <Esqueleto />
    </div>
  )
}

/** O que um cartão mostra enquanto espera, e quando não conseguiu ler: nunca um zero. */
export const CartaoSemLeitura = ({ titulo, icone, leitura, motivo }: Props) =>
  leitura.erro ? (
    <MolduraDoCartao titulo={titulo} icone={icone}>
      <MotivoDoCartao>{motivo ?? `Não consegui ler o que este cartão mostra. ${leitura.erro}`}</MotivoDoCartao>
    </MolduraDoCartao>
  ) : (
    <CartaoEsperando />
  )
