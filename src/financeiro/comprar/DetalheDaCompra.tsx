/*
 * Shows one purchase in a window, with its state, decision, items, quotes and deliveries, and
 * opens the working windows beside it. The footer receives the setter of a single state value, and
 * that value decides whether the edit, quote or receive window is mounted. Suppliers are read once
 * here and shared by the quote list and the new quote window. What is left of that reading becomes
 * the reason, if any, for withholding a recommendation.
 */
import { useState } from 'react'
import { useFornecedores } from '@/cadastro/useFornecedores'
import { diaBr } from '@/data/calendario/textos'
import type { RespostaDaColecao } from '@/data/leituras/colecoes'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { CotacoesDaCompra } from './CotacoesDaCompra'
import { destinoDaCompra, quantidadeDoItem } from './compras'
import { EntregasDaCompra } from './EntregasDaCompra'
import { JanelaDaCotacao } from './JanelaDaCotacao'
import { JanelaDaEntrega } from './JanelaDaEntrega'
import { JanelaDaRequisicao } from './JanelaDaRequisicao'
import { type JanelaDaCompra, PassosDaCompra } from './PassosDaCompra'
import { SeloDaCompra } from './SeloDaCompra'
import type { Compra, ItemDaCompra } from './tipos'

/**
 * The price and arrival parts carry their own separators, which is why the join adds none. A price
 * or received quantity that is missing or 0 drops its part, so an item not yet priced or delivered
 * shows just its ordered quantity.
 */
const numerosDoItem = (item: ItemDaCompra) =>
  [
    quantidadeDoItem(item),
    item.precoUnitarioCentavos && ` × ${formatarCentavos(item.precoUnitarioCentavos)}`,
    item.quantidadeRecebida && ` · chegaram ${quantidadeEmTexto(item.quantidadeRecebida)}`,
  ]
    .filter(Boolean)
    .join('')

/**
 * Shows one notice at most, and the order of the tests sets which one wins: a purchase holding
 * both a rejection reason and an approver reads as rejected.
 */
function Decisao({ compra }: { compra: Compra }) {
  const { motivoReprovacao, reprovadoPor, aprovadoPor, aprovadoEm, aprovacao1, estado } = compra
  if (motivoReprovacao)
    return (
      <Aviso gravidade="impede">{`Reprovado${reprovadoPor ? ` por ${reprovadoPor}` : ''}: ${motivoReprovacao}`}</Aviso>
    )
  if (aprovadoPor) return <Aviso gravidade="certo">{`Aprovado por ${aprovadoPor} em ${diaBr(aprovadoEm)}.`}</Aviso>
  // The state test matters because aprovacao1 can remain on the purchase after it leaves this
  // stage, when "falta o 2º" would no longer hold.
  if (aprovacao1 && estado === 'aguardando-aprovacao')
    return <Aviso gravidade="info">{`1º nível dado por ${aprovacao1.porNome}; falta o 2º.`}</Aviso>
  return null
}

interface Props {
  compra: Compra
  postos: readonly OpcaoDeFiltro[]
  /**
   * The state of the reading without its rows, handed on to the footer steps together with the
   * name found in postos.
   */
  leituraDosPostos: Omit<RespostaDaColecao<unknown>, 'data'>
  aoFechar: () => void
}

export function DetalheDaCompra({ compra, postos, leituraDosPostos, aoFechar }: Props) {
  const { ator } = useAuth()
  const { fornecedores, ...leitura } = useFornecedores()
  // One value for all the windows, so two can't be open together; undefined closes whichever is
  // open.
  const [aberta, abrir] = useState<JanelaDaCompra>()
  const fechar = () => abrir(undefined)
  const podeEditar = !!ator && atorPode(ator, 'editar')
  // Undefined when the purchase has no posto or the list doesn't hold it yet; destinoDaCompra and
  // the footer both receive it that way.
  const postoNome = postos.find(({ id }) => id === compra.postoId)?.nome
  // Each working window is mounted when opened and unmounted when closed. The edit and receive
  // windows copy the purchase into state on mount, so keeping them mounted and merely hidden would
  // leave them with an old copy and old typing.
  return (
    <>
      <Janela
        open
        size="lg"
        title={`Pedido ${compra.numero ?? ''}`}
        subtitulo={[compra.solicitanteNome, destinoDaCompra(compra, postoNome)].filter(Boolean).join(' · ')}
        aoFechar={aoFechar}
        footer={
          <PassosDaCompra
            compra={compra}
            postoNome={postoNome}
            leituraDosPostos={leituraDosPostos}
            podeEditar={podeEditar}
            abrir={abrir}
          />
        }
      >
        <div className="text-sm text-slate-700">
          <div className="flex flex-col gap-3">
            <SeloDaCompra compra={compra} />
            <Decisao compra={compra} />
          </div>
          <BlocoDaJanela titulo="Itens" apoio={compra.justificativa}>
            <ul className="divide-y divide-slate-200">
              {compra.itens.map(item => (
                <li key={item.id} className="flex flex-wrap justify-between gap-x-3 py-2">
                  <span className="text-slate-900">{item.descricao}</span>
                  <span className="tabular-nums">{numerosDoItem(item)}</span>
                </li>
              ))}
            </ul>
          </BlocoDaJanela>
          <CotacoesDaCompra
            compra={compra}
            fornecedores={fornecedores}
            podeEditar={podeEditar}
            semAsCertidoes={oQueFaltaLer(estadoDasLeituras(leitura))}
          />
          <EntregasDaCompra compra={compra} />
        </div>
      </Janela>
      {aberta === 'editar' && <JanelaDaRequisicao compra={compra} postos={postos} aoFechar={fechar} />}
      {aberta === 'cotar' && <JanelaDaCotacao compra={compra} fornecedores={fornecedores} aoFechar={fechar} />}
      {aberta === 'receber' && <JanelaDaEntrega compra={compra} aoFechar={fechar} />}
    </>
  )
}
