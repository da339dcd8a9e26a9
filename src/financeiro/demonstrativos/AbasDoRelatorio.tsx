import type { ReactNode } from 'react'
import { useSearchParams } from 'react-router'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import type { TipoDeDemonstrativo } from './motor/tipos'
import { QuadroDoDemonstrativo } from './quadro/QuadroDoDemonstrativo'

interface Props {
  tipo: TipoDeDemonstrativo
  subtitulo: string
  outraAba: { valor: string; rotulo: string }
  /** O que a outra aba mostra. */
  children: ReactNode
}

const DEMONSTRATIVO = { valor: 'demonstrativo', rotulo: 'Demonstrativo' }

export function AbasDoRelatorio({ tipo, subtitulo, outraAba, children }: Props) {
  const [busca, setBusca] = useSearchParams()
  const aba = busca.get('aba') === outraAba.valor ? outraAba : DEMONSTRATIVO
  function trocar(valor: string) {
    const nova = new URLSearchParams(busca)
    if (valor === DEMONSTRATIVO.valor) nova.delete('aba')
    else nova.set('aba', valor)
    setBusca(nova, { replace: true })
  }
  const abas = (
    <Segmentos rotulo="O que mostrar" valor={aba.valor} opcoes={[DEMONSTRATIVO, outraAba]} aoMudar={trocar} />
  )
  return (
    <Pagina>
      <TituloDaPagina subtitulo={subtitulo} />
      {aba === DEMONSTRATIVO ? (
        <QuadroDoDemonstrativo tipo={tipo} abas={abas} />
      ) : (
        <>
          {abas}
          {children}
        </>
      )}
    </Pagina>
  )
}
