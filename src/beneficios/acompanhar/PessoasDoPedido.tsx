/*
 * Shows the people of an order as a searchable list, with those left out of it folded underneath
 * and one person's panel opened by a click. Typing updates the search text at once, while a
 * deferred copy of it filters the lines. A click stores just the person's id, and the open line is
 * looked up from it again on each render. Rows and panel receive the same `tela`, so order, lines
 * and warnings come from one source.
 */
import { TriangleAlert } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { juntarPorMotivo } from '../pedidos/foraDoPedido'
import type { ForaDoPedido, LinhaDoPedido } from '../pedidos/tipos'
import { acertoAplicado, diasComprados, valorNoCartao } from '../pedidos/valorDaLinha'
import { faltaDeCartao } from '../transporte/vtPorCartao'
import { avisosDaPessoa } from './avisosPorPessoa'
import { PainelDaPessoa } from './PainelDaPessoa'
import type { PedidoNaTela } from './usePedidoNaTela'

/**
 * The struck-through amount is `carregarCentavos` and the one beneath it is
 * `valorNoCartao(linha)`. The pair appears when there is an `ajuste` or a non-zero acerto;
 * otherwise just the second is shown.
 */
function Pessoa({ tela, linha, abrir }: { tela: PedidoNaTela; linha: LinhaDoPedido; abrir: () => void }) {
  const { nome, matricula, cargo, postoNome, ajuste, carregarCentavos } = linha
  const temAcerto = acertoAplicado(linha).centavos !== 0
  // VT is counted in days, the other benefits in vouchers. The plural is made by adding "s" (dia,
  // dias; vale, vales), so a new unit has to form its plural the same way.
  const unidade = tela.pedido.beneficio === 'VT' ? 'dia' : 'vale'
  return (
    <button
      type="button"
      className="flex w-full items-center gap-3 border-t border-slate-100 px-1 py-2 text-left text-sm hover:bg-slate-50"
      onClick={abrir}
    >
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
          {nome}
          {avisosDaPessoa(tela.avisos, nome).length > 0 && (
            <TriangleAlert role="img" aria-label="tem aviso" size={14} className="text-amber-600" />
          )}
          {ajuste && (
            <Selo semPonto tom="atencao">
              ajuste
            </Selo>
          )}
          {temAcerto && (
            <Selo semPonto tom="info">
              acerto
            </Selo>
          )}
        </span>
        <span className="block truncate text-xs text-slate-600">
          {matricula && `Matrícula ${matricula} · `}
          {[cargo, postoNome].filter(Boolean).join(' · ') || '—'}
        </span>
      </span>
      <span className="shrink-0 text-xs text-slate-600 tabular-nums">
        {pluralizar(diasComprados(linha), unidade, `${unidade}s`)}
      </span>
      <span className="shrink-0 text-right font-medium tabular-nums sm:w-28">
        {(ajuste || temAcerto) && (
          <s className="block text-xs font-normal text-slate-500">{formatarCentavos(carregarCentavos)}</s>
        )}
        {formatarCentavos(valorNoCartao(linha))}
      </span>
    </button>
  )
}

/**
 * Each reason has its own fold. The item id joins `funcionarioId` and `motivo`, so a person listed
 * twice in a group for different reasons still gets two distinct ids. A reason is left off the row
 * when the group title already ends with it. `aberto` sets the outer fold: React rewrites `open`
 * when the prop changes, so a fold the user toggled stays as it is across renders with the same
 * value.
 */
const DeFora = ({ pessoas, aberto }: { pessoas: readonly ForaDoPedido[]; aberto: boolean }) => (
  <details open={aberto} className="border-t border-slate-200 pt-3 text-sm">
    <summary className="cursor-pointer font-medium text-slate-700">Fora do pedido ({pessoas.length})</summary>
    {juntarPorMotivo(pessoas, faltaDeCartao).map(({ titulo, pessoas: doGrupo }) => (
      <details key={titulo} className="py-1.5 pl-4">
        <summary className="cursor-pointer text-slate-900">{titulo}</summary>
        <ListaLonga itens={doGrupo} idDe={({ funcionarioId, motivo }) => funcionarioId + motivo} alturaDoItem={32}>
          {({ nome, motivo }) => (
            <p className="py-1.5 text-slate-600">
              <span className="text-slate-900">{nome}</span>
              {!titulo.endsWith(motivo) && ` — ${motivo}`}
            </p>
          )}
        </ListaLonga>
      </details>
    ))}
  </details>
)

export function PessoasDoPedido({ tela }: { tela: PedidoNaTela }) {
  const { listas, erro } = tela
  const [digitado, setDigitado] = useState('')
  // The box shows `digitado` immediately and the list may lag a keystroke behind. The "Ninguém com
  // esse texto" message tests this deferred value, not the typed one, so it agrees with the lines
  // actually filtered.
  const busca = useDeferredValue(digitado)
  // Keeps the id and not the line: when `listas` is replaced, an open panel gets the new line
  // instead of a stale copy.
  const [abertaId, setAbertaId] = useState<string | null>(null)
  // Matches on name, matrícula, cargo and posto. Without `listas` the result is an empty array, so
  // the list below can render during loading. The count in the title uses the unfiltered lines and
  // does not shrink with the search.
  const linhas = useMemo(
    () => listas?.linhas.filter(l => textoCasa(busca, l.nome, l.matricula, l.cargo, l.postoNome)) ?? [],
    [listas, busca],
  )
  // Looks in the full list, not the filtered one, so changing the search does not close the panel.
  // It does close if the person is no longer among the lines.
  const aberta = listas?.linhas.find(({ funcionarioId }) => funcionarioId === abertaId)
  return (
    <Cartao>
      <CartaoTitulo
        acoes={<CaixaDeBusca valor={digitado} aoMudar={setDigitado} placeholder="Buscar pessoa ou posto" />}
      >
        Pessoas do pedido{listas && ` (${listas.linhas.length})`}
      </CartaoTitulo>
      {!listas && !erro && <Esqueleto linhas={6} altura="h-10" />}
      {listas && busca && !linhas.length && (
        <MensagemVazia message="Ninguém com esse texto." aoLimpar={() => setDigitado('')} />
      )}
      <ListaLonga itens={linhas} idDe={({ funcionarioId }) => funcionarioId}>
        {linha => <Pessoa tela={tela} linha={linha} abrir={() => setAbertaId(linha.funcionarioId)} />}
      </ListaLonga>
      {!!listas?.foraDoPedido.length && <DeFora pessoas={listas.foraDoPedido} aberto={!listas.linhas.length} />}
      {aberta && <PainelDaPessoa tela={tela} linha={aberta} aoFechar={() => setAbertaId(null)} />}
    </Cartao>
  )
}
