/*
 * Renders its children only once the reading has neither failed nor is still under way. The error
 * is tested first, so a failure is never hidden behind the skeleton.
 */
import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { EstadoDaLeitura } from './leituras'

export function AguardarLeitura({ leitura, children }: { leitura: EstadoDaLeitura; children: ReactNode }) {
  if (leitura.erro)
    return (
      <Aviso gravidade="impede" papel="alert">
        <b>Não consegui ler os lançamentos.</b> {leitura.erro}
      </Aviso>
    )
  return leitura.carregando ? <Esqueleto linhas={8} altura="h-10" /> : children
}
