/*
 * Draws the merged list of contract events, with a selector above it that narrows the list to one
 * kind of event. Everything is recomputed on render from the props, and the chosen kind is the one
 * piece of state.
 */
import { useState } from 'react'
import type { OrdemServico } from '@/campo/ordens/ordemDeServico'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { Fatura } from '../../tipos'
import { linhaDoTempoDoContrato, TIPOS_DE_MARCO } from './linhaDoTempoDoContrato'
import { LinhaDoMarco, Lista, type PropsDaAba } from './pecas'

interface Props extends Pick<PropsDaAba, 'lido'> {
  faturas: readonly Fatura[]
  ordens: readonly OrdemServico[]
}

export function LinhaDoTempo({ lido, faturas, ordens }: Props) {
  const [escolhido, setEscolhido] = useState('')
  const marcos = linhaDoTempoDoContrato({ ...lido, faturas, ordens })
  // Start and end of the contract's term have no entry in this table, so they show under "Tudo"
  // and vanish once a kind is chosen.
  const tipos = Object.entries(TIPOS_DE_MARCO).filter(([tipo]) => marcos.some(marco => marco.tipo === tipo))
  // With one kind or none the selector is false, and the list below then ignores any kind chosen
  // earlier.
  const filtro = tipos.length > 1 && (
    <Selecao
      aria-label="Mostrar"
      className="w-44"
      value={escolhido}
      aoEscolher={setEscolhido}
      vazio="Tudo"
      opcoes={tipos.map(([tipo, rotulo]) => ({ id: tipo, nome: rotulo }))}
    />
  )
  return (
    <Cartao>
      <CartaoTitulo acoes={filtro}>Linha do tempo</CartaoTitulo>
      <Lista vazio="Nada registrado neste contrato.">
        {marcos
          .filter(({ tipo }) => !filtro || !escolhido || tipo === escolhido)
          .map((marco, i) => (
            <LinhaDoMarco key={i} marco={marco} hoje={lido.hoje} />
          ))}
      </Lista>
    </Cartao>
  )
}
