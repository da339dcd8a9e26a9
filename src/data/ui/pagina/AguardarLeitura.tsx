import type { ReactNode } from 'react'
import type { EstadoDaLeitura } from '../../leituras/estado'
import { ErroComTentar } from '../formulario/ErroComTentar'
import { Esqueleto } from './Esqueleto'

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
      <ErroComTentar
        mensagem={
          <>
            <b>Não consegui ler {oQue}.</b> {leitura.erro}
          </>
        }
      />
    )
  return leitura.carregando ? <Esqueleto linhas={8} altura="h-10" /> : children
}
