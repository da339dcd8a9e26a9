import type { ReactNode } from 'react'
import type { EstadoDaLeitura } from '../../leituras/estado'
import { Aviso } from '../avisos/Aviso'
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
      <Aviso gravidade="impede" papel="alert">
        <b>Não consegui ler {oQue}.</b> {leitura.erro}
      </Aviso>
    )
  return leitura.carregando ? <Esqueleto linhas={8} altura="h-10" /> : children
}
