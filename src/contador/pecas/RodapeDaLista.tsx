/*
 * Says how many rows of a paginated list are loaded and offers to load more, with a warning during
 * a search that it covers only those rows.
 */
import { quantidadeComNome } from '@/data/calendario/textos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ListaPaginada } from './leituras'

export function RodapeDaLista({ lista, buscando }: { lista: ListaPaginada<unknown>; buscando?: boolean }) {
  const { dados, temMais, carregando, carregarMais } = lista
  // A fully loaded list needs no footer, except during a search, when the count is still shown.
  if (!temMais && !buscando) return null
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2 text-sm text-slate-600">
      <p>
        {quantidadeComNome(dados.length, 'linha carregada', 'linhas carregadas')}
        {temMais && ' — há mais no servidor'}.
      </p>
      {temMais && buscando && <p>A busca procura só nas linhas carregadas: carregue mais para procurar no resto.</p>}
      {temMais && (
        <Botao variante="secundario" disabled={carregando} onClick={carregarMais}>
          {carregando ? 'Carregando…' : 'Carregar mais'}
        </Botao>
      )}
    </div>
  )
}
