/*
 * Shows the chart of accounts as one card per group, with a search box and, beside each category,
 * how many expenses use it. The expenses are counted by category id, the categories are filtered
 * by the search, sorted and then dealt out to their groups. Those who may edit can also import,
 * create, rename and archive. Creating and renaming share one window, opened by the editada state,
 * while archiving is written straight from the row.
 */
import { Archive, ArchiveRestore, Pencil, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Despesa } from '@/data/lancamentos/despesa'
import { compararTexto, juntarClasses, normalizarTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, Cartao } from '@/data/ui/pagina/Cartao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { abrirRateios } from '../../rateio'
import { categoriaDaLinha } from '../classificacao'
import {
  type CategoriaFinanceira,
  ehCategoriaPadrao,
  etiquetaDoGrupo,
  gruposDoPlano,
  novoIdDeCategoria,
} from '../planoDeContas'
import { ImportarCategorias } from './ImportarCategorias'
import { JanelaDaCategoria } from './JanelaDaCategoria'
import type { DadosDoPlano } from './useDadosDoPlano'
import { useGravarPlano } from './useGravarPlano'

/**
 * Counts lines per category after abrirRateios has opened the split expenses. Cancelled lines and
 * those marked parteExtraDoRateio are left out, so the extra parts of a split don't raise the
 * number. Three lines of one category, one of them cancelled, give 2. A category with no counted
 * line has no entry in the map.
 */
function contarUsos(despesas: readonly Despesa[]): Map<string, number> {
  const usos = new Map<string, number>()
  for (const linha of abrirRateios(despesas).despesas) {
    const id = categoriaDaLinha(linha)
    if (linha.status !== 'Cancelada' && !linha.parteExtraDoRateio) usos.set(id, (usos.get(id) ?? 0) + 1)
  }
  return usos
}

const comSubgrupo = ({ subgrupo = '', nome }: CategoriaFinanceira) => `${subgrupo}${nome}`
/**
 * Archived ones go last: active against archived gives 0 - 1 = -1, which settles the order. Only
 * when both are in the same state is the difference 0 and the text compared, subgroup first and
 * then name.
 */
const naOrdem = (a: CategoriaFinanceira, b: CategoriaFinanceira) =>
  Number(!!a.arquivada) - Number(!!b.arquivada) || compararTexto(comSubgrupo(a), comSubgrupo(b))

/**
 * An absent count is shown as 'sem uso', which is why the caller can pass the result of usos.get
 * as it is.
 */
const NomeEUso = ({
  categoria: { id, nome, subgrupo, arquivada },
  usos,
}: {
  categoria: CategoriaFinanceira
  usos?: number
}) => (
  <>
    <div className={juntarClasses('min-w-0 flex-1 break-words', arquivada ? 'text-slate-500' : 'text-slate-900')}>
      {nome} {arquivada && <Selo semPonto>arquivada</Selo>}{' '}
      {!ehCategoriaPadrao(id) && (
        <Selo semPonto tom="info">
          da empresa
        </Selo>
      )}
      <p className="text-xs text-slate-600">{subgrupo}</p>
    </div>
    <Selo semPonto discreto={!usos} title={usos ? 'Lançamentos usando esta categoria' : 'Nenhum lançamento ainda'}>
      {usos ? `${usos} lanç.` : 'sem uso'}
    </Selo>
  </>
)

export function AbaDoPlano({ categorias, despesas, podeEditar }: DadosDoPlano) {
  const { gravar, salvando } = useGravarPlano()
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  // One state serves both uses of the window: an existing category to rename, or a blank one to
  // create. Null keeps it closed.
  const [editada, setEditada] = useState<CategoriaFinanceira | null>(null)
  const usos = useMemo(() => contarUsos(despesas), [despesas])
  // An empty search keeps the whole plan, as every text includes the empty string. The sort works
  // in place, but on the new array made by filter, so the categorias prop keeps its order.
  const achadas = categorias
    .filter(({ nome, subgrupo }) =>
      [nome, subgrupo].some(texto => normalizarTexto(texto).includes(normalizarTexto(busca.trim()))),
    )
    .sort(naOrdem)
  // Cards follow the order of gruposDoPlano. Groups with no match are dropped, so an empty list
  // here means that nothing was found and brings up the message.
  const grupos = gruposDoPlano
    .map(grupo => ({ grupo, linhas: achadas.filter(categoria => categoria.grupo === grupo.id) }))
    .filter(({ linhas }) => linhas.length)

  // Archiving sends just the id and the flipped flag, leaving name and group out of the change.
  // Both buttons stay disabled while salvando is true, so a second click can't send the opposite
  // change before the first one ends.
  const acoes = (categoria: CategoriaFinanceira) => (
    <div className="flex shrink-0">
      <BotaoIcone title="Renomear" disabled={salvando} onClick={() => setEditada(categoria)}>
        <Pencil aria-hidden size={16} />
      </BotaoIcone>
      <BotaoIcone
        title={categoria.arquivada ? 'Reativar (volta ao seletor)' : 'Arquivar (some do seletor; o histórico fica)'}
        disabled={salvando}
        onClick={() => gravar({ id: categoria.id, arquivada: !categoria.arquivada })}
      >
        {categoria.arquivada ? <ArchiveRestore aria-hidden size={16} /> : <Archive aria-hidden size={16} />}
      </BotaoIcone>
    </div>
  )

  // The id of a new category is made at the click and kept in editada, so saving again after a
  // failed attempt uses the same id. The window is mounted only while editada is set, and so
  // starts from fresh fields each time it opens.
  return (
    <>
      <div className="flex flex-wrap items-center gap-2">
        <CaixaDeBusca valor={busca} aoMudar={texto => filtrar({ busca: texto })} placeholder="Categoria ou subgrupo" />
        {podeEditar && (
          <>
            <ImportarCategorias plano={categorias} />
            <Botao
              icone={<Plus aria-hidden size={16} />}
              onClick={() => setEditada({ id: novoIdDeCategoria(), nome: '', grupo: 'despesa-operacional' })}
            >
              Nova categoria
            </Botao>
          </>
        )}
      </div>
      <p className="text-xs text-slate-600">O uso conta as contas a pagar dos 12 meses até o mês escolhido.</p>
      {grupos.length === 0 && (
        <MensagemVazia message="Nenhuma categoria com esse nome." aoLimpar={() => filtrar({ busca: '' })} />
      )}
      <div className="gap-4 xl:columns-2">
        {grupos.map(({ grupo, linhas }) => (
          <Cartao key={grupo.id} className="mb-4 break-inside-avoid">
            <CabecalhoDoCartao apoio={grupo.ajuda}>
              {grupo.rotulo} <Selo semPonto>{etiquetaDoGrupo(grupo)}</Selo>
            </CabecalhoDoCartao>
            <ul className="-mt-3 divide-y divide-slate-100">
              {linhas.map(categoria => (
                <li key={categoria.id} className="flex items-center gap-2 py-1.5 text-sm">
                  <NomeEUso categoria={categoria} usos={usos.get(categoria.id)} />
                  {podeEditar && acoes(categoria)}
                </li>
              ))}
            </ul>
          </Cartao>
        ))}
      </div>
      {editada && <JanelaDaCategoria categoria={editada} plano={categorias} aoFechar={() => setEditada(null)} />}
    </>
  )
}
