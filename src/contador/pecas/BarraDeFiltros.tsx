/*
 * Draws the filter area above a list: an optional notice, the search box, one selector per filter,
 * the count, a button per active filter and the saved views. It holds no filter state itself. Each
 * control builds a new Filtros object and hands it to `mudar`, and the result comes back through
 * the `filtros` prop.
 */
import { X } from 'lucide-react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { comoContagem } from '@/data/ui/avisos/Dito'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BarraFiltros, CampoDeFiltro } from '@/data/ui/listas/filtros'
import { listaDasOpcoes, quantasOpcoes } from '@/data/ui/listas/opcoes'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { ChaveDaTela } from '../catalogo'
import { type DefinicaoDeFiltro, type Filtros, filtrosAtivos } from './filtros'
import { VisoesSalvas } from './VisoesSalvas'

interface Props {
  definicoes?: readonly DefinicaoDeFiltro[]
  filtros: Filtros
  mudar: (filtros: Filtros) => void
  /**
   * The count appears only with a total above zero and a defined `mostrando`; `mostrando` may be
   * 0, which gives "Mostrando 0 de 12".
   */
  total?: number
  mostrando?: number
  aviso?: string | null
  fecharAviso?: () => void
  busca?: boolean
  placeholder?: string
  tela?: ChaveDaTela
}

/**
 * The close button is drawn only when the caller passes fecharAviso; otherwise the notice stays
 * until `aviso` is emptied.
 */
const AvisoDosFiltros = ({ aviso, fecharAviso }: Pick<Props, 'aviso' | 'fecharAviso'>) =>
  aviso && (
    <Aviso
      papel="status"
      acoes={
        fecharAviso && (
          <BotaoIcone title="Fechar o aviso" onClick={fecharAviso}>
            <X aria-hidden size={16} />
          </BotaoIcone>
        )
      }
    >
      {aviso}
    </Aviso>
  )

export function BarraDeFiltros(props: Props) {
  const { definicoes = [], filtros, mudar, total, mostrando, busca = true, tela } = props
  const ativos = filtrosAtivos(definicoes, filtros)
  // Copies the current filters first so that the others survive; an empty string stands for "not
  // filtered".
  const trocar = (chave: string, valor: string) => mudar({ ...filtros, [chave]: valor })
  // A filter whose `todas` is null has no "all" choice, so clearing must keep its value. With mes
  // (todas null) at '2026-03', situacao at 'aberta' and a search text, only { mes: '2026-03' } is
  // left.
  const limparTudo = () =>
    mudar(Object.fromEntries(definicoes.filter(um => um.todas === null).map(({ chave }) => [chave, filtros[chave]])))
  // A filter with fewer than two options offers no choice and gets no selector, which also
  // guarantees the first option read below. The default 'Todas' replaces only undefined: null
  // passes through, so the selector has no empty choice and shows the first option until one is
  // picked.
  const seletores = definicoes
    .filter(({ opcoes }) => quantasOpcoes(opcoes) > 1)
    .map(({ chave, rotulo, opcoes, todas = 'Todas' }) => (
      <CampoDeFiltro key={chave} nome={rotulo}>
        <Selecao
          ordenar={false}
          value={filtros[chave] ?? (todas === null ? listaDasOpcoes(opcoes)[0]!.id : '')}
          aoEscolher={valor => trocar(chave, valor)}
          vazio={todas ?? undefined}
          opcoes={opcoes}
        />
      </CampoDeFiltro>
    ))
  // empty:hidden takes rows with nothing in them out of the layout, so they leave no gap.
  return (
    <div data-sem-aviso className="flex flex-col gap-2.5">
      <AvisoDosFiltros aviso={props.aviso} fecharAviso={props.fecharAviso} />
      {busca ? (
        <BarraFiltros
          busca={filtros.busca ?? ''}
          aoBuscar={texto => trocar('busca', texto)}
          placeholder={props.placeholder ?? 'Buscar por nome ou código'}
        >
          {seletores}
        </BarraFiltros>
      ) : (
        <div className="flex flex-wrap items-end gap-3 empty:hidden">{seletores}</div>
      )}
      <div className="flex flex-wrap items-center gap-2 text-sm text-slate-600 tabular-nums empty:hidden">
        {!!total && mostrando !== undefined && (
          <span {...comoContagem()}>
            Mostrando {mostrando} de {total}
          </span>
        )}
        {ativos.map(({ chave, texto }) => (
          <Botao
            key={chave}
            variante="escritorio"
            aria-label={`Tirar o filtro ${texto}`}
            onClick={() => trocar(chave, '')}
          >
            <span className="truncate">{texto}</span> <X aria-hidden size={12} />
          </Botao>
        ))}
        {ativos.length > 0 && (
          <Botao variante="fantasma" onClick={limparTudo}>
            Limpar tudo
          </Botao>
        )}
      </div>
      {tela && <VisoesSalvas tela={tela} filtros={filtros} mudar={mudar} />}
    </div>
  )
}
