/*
 * Lists what the contract's plan still lacks, or states its revision when nothing is missing, next
 * to a button that opens the printable order. Plan and gaps are worked out from the contract on
 * each render, so the card holds no state of its own to keep in step. Gaps don't block printing.
 */
import { Printer } from 'lucide-react'
import type { Cliente } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { abrirOrdemDeServico } from './ordemServico'
import { pendenciasDoPlano, planoDoContrato } from './planoOperacional'

interface Props {
  contrato: Contrato
  clientes: readonly Cliente[]
  postos: readonly Posto[]
}

/** Na ficha do contrato: o que falta no plano do posto, e o papel que fica nele. */
export function CartaoDoPlano({ contrato, clientes, postos }: Props) {
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const plano = planoDoContrato(contrato)
  const faltam = pendenciasDoPlano(plano)

  function imprimir() {
    // Stays undefined when the contract's client isn't in the list, and is passed on that way.
    const cliente = clientes.find(({ id }) => id === contrato.clienteId)
    // A returned text is the reason for failure and goes to an error toast; an empty result stays
    // silent. The day is read at the click, so a page left open overnight still uses the current
    // date.
    const recado = abrirOrdemDeServico({
      contrato,
      cliente,
      postos,
      marca: marcaDaIdentidade(identidade),
      hoje: hoje(),
    })
    if (recado) notify(recado, 'error')
  }

  const botao = (
    <Botao variante="escritorio" icone={<Printer aria-hidden size={14} />} onClick={imprimir}>
      Ordem de serviço
    </Botao>
  )
  return (
    <Cartao>
      <CartaoTitulo acoes={botao}>Plano do posto</CartaoTitulo>
      {faltam.length ? (
        <ul className="list-disc pl-5 text-sm text-slate-700">
          {faltam.map(({ texto }) => (
            <li key={texto}>{texto}</li>
          ))}
        </ul>
      ) : (
        <p className="text-sm text-slate-600">Completo, na revisão {plano.revisao}.</p>
      )}
    </Cartao>
  )
}
