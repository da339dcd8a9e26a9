/*
 * Lists the registered unions with search, type and state filters, and opens the form of the one
 * clicked. The rows come from the data that the parent screen has already read, and this tab only
 * filters, sorts and counts them. The filters live in a screen-level hook, while the union being
 * edited is local state.
 */
import { useState } from 'react'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { textoCasa } from '@/data/ui/listas/busca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { Instrumento, Sindicato } from '../instrumentos'
import { FormularioDoSindicato } from './FormularioDoSindicato'
import { CnpjDoSindicato, TextoCorrido } from './pecas'
import type { TelaDosSindicatos } from './useTelaDosSindicatos'

const TIPOS = { laboral: 'Dos empregados (laboral)', patronal: 'Das empresas (patronal)' }
/**
 * Serves both as the starting filters and as what the clear button restores; an empty string means
 * no filter.
 */
const SEM_FILTROS = { busca: '', tipo: '', uf: '' }

/**
 * Empty parts are dropped before joining, so a union without a category reads "Laboral" and not
 * "Laboral · ".
 */
const oQueRepresenta = ({ tipo, categoria, categoriaDiferenciada }: Sindicato) =>
  [tipo === 'patronal' ? 'Patronal' : 'Laboral', categoria, categoriaDiferenciada && 'categoria diferenciada']
    .filter(Boolean)
    .join(' · ')

/**
 * No state means the base was not informed. A state without a list of towns means the union covers
 * all of it, which matches the hint shown in the form.
 */
function BaseTerritorial({ base }: Pick<Sindicato, 'base'>) {
  if (!base?.uf) return <Selo tom="atencao">Não informada</Selo>
  return base.municipios?.length ? `${base.uf} — ${base.municipios.join(', ')}` : `${base.uf} (o estado inteiro)`
}

/**
 * A function and not a constant because the last column counts agreements, which are known only at
 * render time.
 */
const colunas = (instrumentos: readonly Instrumento[]): Coluna<Sindicato>[] => [
  {
    key: 'nome',
    header: 'Sindicato',
    sortable: true,
    accessor: ({ nome }) => nome,
    render: sindicato => <ComApoio apoio={[oQueRepresenta(sindicato)]}>{sindicato.nome}</ComApoio>,
  },
  { key: 'cnpj', header: 'CNPJ', render: ({ cnpj }) => <CnpjDoSindicato cnpj={cnpj} /> },
  {
    key: 'base',
    header: 'Base territorial',
    render: ({ base }) => (
      <TextoCorrido>
        <BaseTerritorial base={base} />
      </TextoCorrido>
    ),
  },
  {
    key: 'convencoes',
    header: 'Convenções',
    align: 'right',
    // An agreement counts for the union on either side of it, and just once even if both sides
    // carry the same id.
    render: ({ id }) => instrumentos.filter(um => um.sindicatoLaboralId === id || um.sindicatoPatronalId === id).length,
  },
]

export function AbaDeSindicatos({ tela }: { tela: TelaDosSindicatos }) {
  const { sindicatos, instrumentos } = tela.regua
  const [filtros, setFiltros] = useFiltrosDaTela(SEM_FILTROS, 'sindicatos')
  const [aberto, setAberto] = useState<Sindicato | null>(null)
  // Must stay below the hooks, which React needs to be called in the same order whether or not the
  // list is empty.
  if (!sindicatos.length)
    return (
      <Vazio
        titulo="Nenhum sindicato cadastrado"
        dica="Cadastre um, importe uma convenção da biblioteca ou monte a partir dos cadastros."
      />
    )

  const { busca, tipo, uf } = filtros
  // Type and state narrow the list first, then the text search runs over name, category and CNPJ.
  // The CNPJ goes in twice, as bare digits and formatted, so it can be found typed either way.
  // Sorting works on the new array made by filter, so the shared list keeps its order.
  const mostrados = filtrarPorValores(sindicatos, [
    { valor: tipo, de: um => um.tipo },
    { valor: uf, de: um => um.base?.uf },
  ])
    .filter(({ nome, categoria, cnpj }) => textoCasa(busca, nome, categoria, soDigitos(cnpj), formatarCnpj(cnpj)))
    .sort((a, b) => compararTexto(a.nome, b.nome))
  return (
    <>
      <FiltrosDaLista
        busca={
          <BuscaComSugestoes
            valor={busca}
            aoMudar={busca => setFiltros({ busca })}
            itens={sindicatos.map(({ id, nome, cnpj }) => ({ id, nome, detalhe: formatarCnpj(cnpj) }))}
            placeholder="Buscar sindicato pelo nome ou CNPJ…"
          />
        }
        filtros={[
          {
            rotulo: 'Tipo',
            valor: tipo,
            opcoes: TIPOS,
            ordenar: false,
            aoMudar: tipo => setFiltros({ tipo }),
          },
          {
            rotulo: 'UF',
            valor: uf,
            opcoes: opcoesDosValores(sindicatos, um => um.base?.uf),
            aoMudar: uf => setFiltros({ uf }),
          },
        ]}
        mostrando={mostrados.length}
        total={sindicatos.length}
        nomeDoItem={['sindicato', 'sindicatos']}
        aoLimpar={() => setFiltros(SEM_FILTROS)}
      />
      <DataTable
        noEndereco="sindicatos"
        columns={colunas(instrumentos)}
        data={mostrados}
        getRowId={({ id }) => id}
        aoAbrir={setAberto}
        emptyMessage="Nenhum sindicato com estes filtros."
      />
      {aberto && <FormularioDoSindicato tela={tela} guardado={aberto} aoFechar={() => setAberto(null)} />}
    </>
  )
}
