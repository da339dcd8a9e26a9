import type { ReactNode } from 'react'
import type { EstadoDaLeitura } from '../../leituras/estado'
import { useLerDeNovo } from '../../leituras/lerDeNovo'
import { ErroComTentar } from '../formulario/ErroComTentar'
import { Esqueleto } from './Esqueleto'

/** O que não se conseguiu ler, e o botão que o tenta outra vez. */
export const FalhaDaLeitura = ({ children }: { children: ReactNode }) => (
  <ErroComTentar mensagem={children} aoTentar={useLerDeNovo()} />
)

interface Props {
  leitura: EstadoDaLeitura
  /** Completa "Não consegui ler …". */
  oQue: string
  children: ReactNode
}

/** No lugar do que se leria: o esqueleto enquanto espera, e a falha quando não deu. */
export function AguardarLeitura({ leitura, oQue, children }: Props) {
  if (leitura.erro)
    return (
      <FalhaDaLeitura>
        <b>Não consegui ler {oQue}.</b> {leitura.erro}
      </FalhaDaLeitura>
    )
  return leitura.carregando ? <Esqueleto linhas={8} altura="h-10" /> : children
}
