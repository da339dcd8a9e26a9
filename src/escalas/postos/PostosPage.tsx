/*
 * Lists the postos with search, filters and columns, and opens two things over the list: the form
 * window and the team drawer. Five collections are read and combined into rows, which feed the
 * table and the drawer alike. Two separate states say what is open, and creating a posto passes
 * from one to the other: the form closes and the drawer opens on the new id. The form works on the
 * posto object it was opened with, while the drawer looks its row up again on each render.
 */
import { MapPin, Users } from 'lucide-react'
import { useMemo, useState } from 'react'
import { POSTO_ATIVO, POSTO_INATIVO, postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { hoje } from '@/data/calendario/fuso'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { useAuth } from '@/sessao/contexto'
import { podeCriarOutro } from '@/sessao/permissoes/ator'
import type { Posto } from '../tipos'
import { AvisoDasOutrasEmpresas } from './AvisoDasOutrasEmpresas'
import { AvisoDosLaudos } from './AvisoDosLaudos'
import { EquipeDoPosto } from './EquipeDoPosto'
import { JanelaDoPosto } from './JanelaDoPosto'
import { type LinhaDoPosto, listaDePostos, rotuloDaEquipe } from './listaDePostos'
import { PontoDeCor } from './PontoDeCor'

/**
 * Serves the filter, the column's value and the badge text, so all three use the same two words.
 */
const situacaoDe = ({ posto }: LinhaDoPosto) => (postoAtivo(posto) ? POSTO_ATIVO : POSTO_INATIVO)
const temGrave = ({ pendencias }: LinhaDoPosto) => pendencias.some(({ grave }) => grave)

const FILTROS = [
  { campo: 'cliente', rotulo: 'Cliente', de: ({ cliente }: LinhaDoPosto) => cliente },
  { campo: 'situacao', rotulo: 'Situação', de: situacaoDe },
  {
    campo: 'pendencias',
    rotulo: 'Pendências',
    // The grave test comes first: a row with one grave and one minor pendency counts as 'Graves'
    // and is not found under 'A completar'.
    de: (linha: LinhaDoPosto) => (temGrave(linha) ? 'Graves' : linha.pendencias.length ? 'A completar' : 'Nenhuma'),
  },
] as const

/**
 * A function and not a constant, because the cells call the page's own openers for the form and
 * the drawer.
 */
const colunas = (abrir: (posto: Posto) => void, verEquipe: (id: string) => void): Coluna<LinhaDoPosto>[] => [
  {
    key: 'nome',
    header: 'Posto',
    sortable: true,
    accessor: ({ posto }) => posto.nome,
    cede: { peso: 3, minimoPx: 220 },
    render: linha => (
      <>
        <button
          type="button"
          onClick={() => abrir(linha.posto)}
          className="block max-w-full truncate text-left font-medium text-marca-700 hover:underline max-sm:py-1.5 max-sm:whitespace-normal"
        >
          {linha.posto.nome || 'sem nome'}
        </button>
        <span className="block truncate text-xs font-normal text-slate-600">{linha.cliente}</span>
        {linha.pendencias.length > 0 && (
          <span className="block text-xs font-normal whitespace-normal text-slate-700">
            <PontoDeCor cor={temGrave(linha) ? 'vermelho' : 'ambar'} />
            {linha.pendencias.map(({ texto }) => texto).join(' · ')}
          </span>
        )}
      </>
    ),
  },
  {
    key: 'equipe',
    header: 'Equipe',
    sortable: true,
    // The value is the gap, not the size of the team: 3 people for 8 expected give -5, 8 for 8
    // give 0, and 4 with nothing expected give 4. In ascending order the most understaffed postos
    // come first.
    accessor: ({ lotacoes, previstos }) => lotacoes.length - previstos,
    // Red means strictly fewer people than expected: 3 of 8 is red, 8 of 8 and 9 of 8 are not.
    // With nothing expected, the cell shows the team count alone instead of "4 de 0". The
    // aria-label replaces this short text for screen readers.
    render: linha => (
      <button
        type="button"
        title="Ver os colaboradores deste posto"
        aria-label={rotuloDaEquipe(linha)}
        onClick={() => verEquipe(linha.posto.id)}
        className={juntarClasses(
          'alvo inline-flex items-center gap-1.5 rounded-md border px-2.5 font-medium whitespace-nowrap tabular-nums transition-colors',
          linha.lotacoes.length < linha.previstos
            ? 'border-red-200 bg-red-50 text-red-700 hover:bg-red-100'
            : 'border-slate-200 text-slate-800 hover:bg-slate-100',
        )}
      >
        <Users aria-hidden size={14} />
        {linha.previstos ? `${linha.lotacoes.length} de ${linha.previstos}` : linha.lotacoes.length}
      </button>
    ),
  },
  {
    key: 'endereco',
    header: 'Endereço',
    cede: { peso: 3, minimoPx: 160 },
    ocultarNoCartao: true,
    render: ({ endereco }) => endereco || '—',
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    accessor: situacaoDe,
    render: linha => <Selo tom={postoAtivo(linha.posto) ? 'ok' : 'neutro'}>{situacaoDe(linha)}</Selo>,
  },
]

function usePostos() {
  const postos = useCollection('postos')
  const clientes = useCollection('clientes')
  const escalas = useCollection('escalas')
  const contratos = useCollection('contratos')
  const guardados = useCollection('postos_risco')
  // Memoised so that the Map keeps its identity between renders; a new one each time would make
  // the memo for linhas run on each render too.
  const riscos = useMemo(() => new Map(guardados.data.map(risco => [risco.id, risco])), [guardados.data])
  // The contracts reach the rows only through this, which is why the memo below depends on conhece
  // and not on the contracts themselves.
  const conhece = useConhecedorDosPostos(contratos.data)
  const linhas = useMemo(() => {
    const registros = { postos: postos.data, clientes: clientes.data, escalas: escalas.data, riscos, conhece }
    return listaDePostos(registros, hoje())
  }, [postos.data, clientes.data, escalas.data, riscos, conhece])
  // Um posto aberto antes de o risco dele chegar seria salvo sem o adicional.
  return {
    linhas,
    cadastros: { riscos, clientes: clientes.data, contratos: contratos.data },
    ...juntarLeituras(postos, clientes, escalas, contratos, guardados),
  }
}

export function PostosPage() {
  const { ator } = useAuth()
  const { linhas, cadastros, ...leitura } = usePostos()
  // Tells three cases apart: null is closed, { posto: null } is open for a new posto and { posto }
  // is open to edit that one. A bare Posto | null could not separate the first two.
  const [aberto, setAberto] = useState<{ posto: Posto | null } | null>(null)
  // Keeps the id and not the row, so the open drawer follows new data. novo is true only when the
  // drawer opens right after a creation.
  const [equipe, verEquipe] = useState<{ id: string; novo: boolean } | null>(null)
  const lista = useListaFiltrada(linhas, {
    nomeDoItem: ['posto', 'postos'],
    busca: 'Posto, cliente ou endereço…',
    nomeDe: ({ posto }) => posto.nome,
    // Adds the client and the address to the text, so the search covers what its placeholder
    // promises.
    extraDe: ({ cliente, endereco }) => `${cliente} ${endereco}`,
    filtros: FILTROS,
  })

  const abrir = (posto: Posto | null) => setAberto({ posto })
  // Taken from all the rows, not the filtered ones: the form uses this list to see whether a
  // contract already has a posto, and a search on screen must not change that answer.
  const postos = linhas.map(({ posto }) => posto)
  // Undefined while no drawer is asked for, and also after a creation until the new posto shows up
  // in linhas; the drawer then appears without another click.
  const daEquipe = linhas.find(({ posto }) => posto.id === equipe?.id)

  // Both overlays are mounted only while open, so each opening starts with fresh local state.
  // After a creation the form calls aoFechar and then aoCriar; these set different states, so
  // closing the form does not undo the opening of the drawer.
  return (
    <TelaDeLista
      titulo="Postos de Serviço"
      subtitulo="Onde se trabalha, e se a equipe de cada lugar bate com o contrato."
      novo={podeCriarOutro(ator, 'postos') && { texto: 'Novo posto', aoClicar: () => abrir(null) }}
      leitura={leitura}
      oQue="os postos"
      vazio={{
        icone: <MapPin />,
        titulo: 'Nenhum posto cadastrado',
        dica: 'Um posto é um lugar do cliente onde a sua gente trabalha: a portaria, a recepção, a limpeza.',
      }}
      antes={
        <>
          <AvisoDasOutrasEmpresas />
          <AvisoDosLaudos postos={postos} riscos={cadastros.riscos} abrir={abrir} />
        </>
      }
      lista={lista}
      semAchados="Nenhum posto com essa busca e esses filtros."
      columns={colunas(abrir, id => verEquipe({ id, novo: false }))}
      getRowId={({ posto }) => posto.id}
    >
      {daEquipe && (
        <EquipeDoPosto
          linha={daEquipe}
          contratos={cadastros.contratos}
          postos={postos}
          novo={!!equipe?.novo}
          aoFechar={() => verEquipe(null)}
        />
      )}
      {aberto && (
        <JanelaDoPosto
          posto={aberto.posto}
          {...cadastros}
          postos={postos}
          aoFechar={() => setAberto(null)}
          // Um posto novo ainda precisa de gente.
          aoCriar={id => verEquipe({ id, novo: true })}
        />
      )}
    </TelaDeLista>
  )
}
