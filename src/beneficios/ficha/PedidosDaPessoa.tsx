/*
 * Lists the benefit orders that include one person, with a comparison between months above them.
 * The orders are read for recent months first, reduced to this person's lines, and those same
 * lines feed both the comparison and the list. One button switches the state that lifts both the
 * month limit of the query and the row limit of the list. Rows link to the order itself and state
 * whether its value counts.
 */
import { useState } from 'react'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import { mesAnoDaAgenda } from '@/data/base/agenda'
import { somarMeses } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { linkDoPedido } from '../central/enderecos'
import { ChipDoEstadoDoPedido } from '../pedidos/ChipDoEstadoDoPedido'
import { ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import {
  type ComparacaoComOMes,
  compararUltimoMes,
  type PedidoDaPessoa,
  pedidosDaPessoa,
} from '../pedidos/pedidosDaPessoa'
import { usePedidos } from '../pedidos/usePedidos'

/**
 * Having no text means there is no earlier month to compare. A dif of zero or an absent one stays
 * grey and without the signed amount; a rise is amber and a drop is green.
 */
function LinhaDeComparacao({ texto, dif, rotulo }: ComparacaoComOMes) {
  if (!texto) return <p className="text-sm text-slate-600">sem mês anterior para comparar</p>
  const cor = dif ? (dif > 0 ? 'text-amber-800' : 'text-emerald-700') : 'text-slate-600'
  return (
    <p className={juntarClasses('text-sm tabular-nums', cor)}>
      {texto}
      {dif ? ` (${comSinal(dif)})` : ''} <span className="text-slate-500">{rotulo}</span>
    </p>
  )
}

/**
 * Conditions that fail leave false in the array and the filter removes them, so no stray
 * separators remain. Days are tested against null, not for truth: 0 days is information and prints
 * "0 dia(s)", whereas a zero acerto is left out.
 */
const detalhesDoPedido = ({ dias, ajustado, acertoCentavos, empresaNome }: PedidoDaPessoa): string =>
  [
    dias !== null && `${dias} dia(s)`,
    ajustado && 'ajuste à mão',
    acertoCentavos !== 0 && `acerto ${comSinal(acertoCentavos)}`,
    empresaNome,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * An order that does not count is told apart by whether it is still in progress, since that one
 * will add up once approved. For one that counts, a value taken from the header is marked as
 * calculated, and the variation is shown in the other cases, with a dash when there is none.
 */
function comoConta({ conta, fonte, variacao, emAndamento }: PedidoDaPessoa): string {
  if (!conta) return emAndamento ? 'soma ao aprovar' : 'não soma'
  return fonte === 'cabecalho' ? 'calculado' : (variacao ?? '—')
}

/**
 * Rows that do not count in the total are dimmed but remain clickable, so the order behind them
 * can still be opened.
 */
export function LinhaDoPedido({ linha }: { linha: PedidoDaPessoa }) {
  return (
    <LinkDeRota
      to={linkDoPedido(linha.pedidoId)}
      className={juntarClasses(
        'flex flex-wrap items-center gap-x-4 gap-y-1 rounded-md py-2.5 hover:bg-slate-50',
        !linha.conta && 'apagado',
      )}
    >
      <span className="w-16 shrink-0 text-sm text-slate-600 tabular-nums">{mesAnoDaAgenda(linha.competencia)}</span>
      <span className="min-w-0 flex-1 basis-48">
        <span className="block text-sm font-medium text-slate-900">
          {ROTULOS_DOS_BENEFICIOS[linha.beneficio]} · {linha.operadoraNome}
        </span>
        <span className="mt-0.5 flex flex-wrap items-center gap-x-2 gap-y-0.5 text-xs text-slate-600 tabular-nums">
          <Selo semPonto tom={linha.avulso ? 'info' : 'neutro'}>
            {linha.avulso ? 'Avulso' : 'Do mês'}
          </Selo>
          {detalhesDoPedido(linha)}
        </span>
      </span>
      <ChipDoEstadoDoPedido pedido={linha} />
      <span className="text-right tabular-nums max-sm:ml-auto sm:w-44">
        <span className="block text-sm font-medium text-slate-900">{formatarCentavos(linha.valorCentavos)}</span>
        <span className="block text-xs text-slate-600">{comoConta(linha)}</span>
      </span>
    </LinkDeRota>
  )
}

/**
 * Rows shown before the person asks for older orders. The comparison is made from all the lines
 * read, not just these.
 */
const A_VISTA = 9
// Cada pedido traz o valor de todas as pessoas dele: abrir a ficha não pode custar a história inteira.
const MESES_AO_ABRIR = 5

function Pedidos({ funcionarioId }: { funcionarioId: string }) {
  const [todos, setTodos] = useState(false)
  // The filter is strict, so the month it names is left out. In August 2025, going back 5 months
  // gives 2025-03 and the orders from 2025-04 on are read: five months counting the current one,
  // plus any later ones. An empty filter list lifts the limit.
  const { data, carregando, erro } = usePedidos(
    todos ? [] : [['competencia', '>', somarMeses(hoje(), -MESES_AO_ABRIR).slice(0, 7)]],
    funcionarioId,
  )
  // Tested before the loading state, so a failed read shows the retry message instead of a
  // skeleton.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os pedidos de benefício')} />
  if (carregando) return <Esqueleto linhas={3} altura="h-12" />
  // The query brings whole orders; this step extracts the person's part. The empty message below
  // therefore depends on these lines and not on data.
  const linhas = pedidosDaPessoa(data, funcionarioId)
  const comparacao = compararUltimoMes(linhas)
  return (
    <>
      {!linhas.length && (
        <p className="text-sm text-slate-600">
          {todos
            ? 'Nenhum pedido de benefício inclui esta pessoa ainda.'
            : 'Nenhum pedido dos últimos meses inclui esta pessoa.'}
        </p>
      )}
      {comparacao && <LinhaDeComparacao {...comparacao} />}
      <ul className="mt-2 divide-y divide-slate-200">
        {linhas.slice(0, todos ? undefined : A_VISTA).map(linha => (
          <li key={linha.pedidoId}>
            <LinhaDoPedido linha={linha} />
          </li>
        ))}
      </ul>
      {!todos && (
        <Botao variante="fantasma" className="mt-2 -ml-3.5" onClick={() => setTodos(true)}>
          Ver os pedidos mais antigos
        </Botao>
      )}
    </>
  )
}

/**
 * A new record has no id yet, so nothing is rendered and Pedidos, with its query, is never
 * mounted.
 */
export const PedidosDaPessoa = ({ ficha: { id } }: PropsDaAba) =>
  id && (
    <SecaoDaPagina>
      <CartaoTitulo>Pedidos de benefício</CartaoTitulo>
      <Pedidos funcionarioId={id} />
    </SecaoDaPagina>
  )
