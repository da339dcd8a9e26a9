/*
 * Shows a company's rubricas in a searchable, filterable table, with how each one is used and
 * calculated. Each row passes through `itemDaLista`, which works out in advance the texts that the
 * columns, filters and search share, so they all speak of the same values. The items are then
 * narrowed by the chosen filters and by the search, while the totals, the filter options and the
 * notice at the foot still come from the full list. Opening a row hands its code to `abrir`;
 * nothing is edited here.
 */
import { useMemo } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { COMO_ENTRA, NATUREZAS_DO_LANCAMENTO } from '@/folha/lancamentos/naturezas'
import { avisoDasNaoLancaveis, resumoDoCalculo, USOS_DA_RUBRICA, usoDaRubrica } from '../frasesDasRubricas'
import { liberacaoDaRubrica } from '../liberarRubrica'
import { type RubricaDaEmpresa, rotuloDaRubrica, TIPOS_DE_RUBRICA } from '../rubricaDaEmpresa'
import { classeDeLancamento, ehInformativa, type RubricaLancavel } from '../rubricasLancaveis'
import type { RubricasNaTela } from './useRubricasDaEmpresa'

/**
 * Joins two separate judgements: what the rubrica's own data allows (`classeDeLancamento`) and
 * what the company has released (`usoDaRubrica`). They can disagree, and `parou` marks that case.
 */
function itemDaLista(linha: RubricaDaEmpresa, liberadas: readonly RubricaLancavel[] | undefined) {
  const [classe, { uso, frase }] = [classeDeLancamento(linha.dados), usoDaRubrica(linha, liberadas)]
  // A rubrica that can't be launched gives an empty object here, so `efeito` and `lado` are
  // undefined and `classe` ends up null. The column and the count at the foot both rely on that
  // null.
  const { efeito, lado } = classe.lancavel ? NATUREZAS_DO_LANCAMENTO[classe.natureza] : {}
  // Released for launching, but its data no longer allows it. The calculation column then shows
  // the usage phrase instead of a formula.
  const parou = uso === 'lancavel' && !classe.lancavel
  return {
    linha,
    uso,
    parou,
    rotulo: rotuloDaRubrica(linha),
    tipo: TIPOS_DE_RUBRICA[linha.dados.tpRubr ?? ''] ?? '—',
    classe: efeito && lado ? COMO_ENTRA[efeito][lado] : null,
    calculo: parou ? frase : resumoDoCalculo(linha, liberacaoDaRubrica(liberadas, linha)),
  }
}

type Item = ReturnType<typeof itemDaLista>

/**
 * Each `campo` must also be a key of `SEM_FILTROS`, because the current value is looked up by that
 * name. `de` gives the text that is both offered as an option and compared.
 */
const FILTROS = [
  { campo: 'uso', rotulo: 'Uso', de: ({ uso }: Item) => USOS_DA_RUBRICA[uso] },
  { campo: 'tipo', rotulo: 'Tipo', de: ({ tipo }: Item) => tipo },
] as const
const SEM_FILTROS = { busca: '', uso: '', tipo: '' }
/**
 * Typed over each possible use, so a new use without a tone fails to compile.
 */
const TOM_DO_USO: Record<Item['uso'], Tom> = { verba: 'info', lancavel: 'ok', naoUsada: 'neutro' }

const COLUNAS: Coluna<Item>[] = [
  {
    key: 'rubrica',
    header: 'Rubrica',
    sortable: true,
    accessor: ({ rotulo }) => rotulo,
    cede: { peso: 2, minimoPx: 220 },
  },
  { key: 'tipo', header: 'Tipo', sortable: true, accessor: ({ tipo }) => tipo, render: ({ tipo }) => tipo },
  {
    key: 'uso',
    header: 'Uso',
    sortable: true,
    accessor: ({ uso }) => USOS_DA_RUBRICA[uso],
    // A stopped rubrica keeps the label of its use, and just the colour changes to call attention.
    render: ({ uso, parou }) => <Selo tom={parou ? 'atencao' : TOM_DO_USO[uso]}>{USOS_DA_RUBRICA[uso]}</Selo>,
  },
  { key: 'calculo', header: 'Cálculo', cede: { peso: 3, minimoPx: 180 }, render: ({ calculo }) => calculo ?? '—' },
  {
    key: 'classe',
    header: 'Se lançada à mão',
    cede: { peso: 3, minimoPx: 180 },
    ocultarNoCartao: true,
    render: ({ classe }) => <span className="text-slate-600">{classe ?? 'Não se lança'}</span>,
  },
]

export function AbaDasRubricas({ rubricas, abrir }: { rubricas: RubricasNaTela; abrir: (codigo: string) => void }) {
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const liberadas = rubricas.dp.config.rubricasLancaveis
  // A deactivated rubrica leaves the list unless it is still released; it stays in that case so
  // that someone can open it and stop its use.
  const itens = useMemo(
    () =>
      rubricas.linhas
        .filter(linha => !linha.desativada || liberacaoDaRubrica(liberadas, linha))
        .map(linha => itemDaLista(linha, liberadas)),
    [rubricas.linhas, liberadas],
  )
  const escolhas = FILTROS.map(filtro => ({ ...filtro, valor: filtros[filtro.campo] }))
  // With the search box empty, the order of the rows is kept as it came.
  const visiveis = buscarEOrdenar(filtrarPorValores(itens, escolhas), filtros.busca, ({ rotulo }) => rotulo, {
    manterOrdemSemBusca: true,
  })
  // Counted over `itens`, not `visiveis`, so the notice doesn't change as the person filters.
  // Rubricas tied to a verba are left out, since the payroll calculates those.
  const naoLancaveis = itens.filter(({ classe, uso }) => !classe && uso !== 'verba')
  const informativas = naoLancaveis.filter(({ linha }) => ehInformativa(linha.dados)).length
  // The two numbers split the same group: 5 that can't be launched, 3 of them informative, give
  // `mistura` 2.
  const aviso = avisoDasNaoLancaveis({ informativas, mistura: naoLancaveis.length - informativas })

  return (
    <>
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={filtros.busca} aoMudar={busca => filtrar({ busca })} placeholder="Código ou nome…" />
        }
        filtros={escolhas.map(({ campo, rotulo, de, valor }) => ({
          rotulo,
          valor,
          opcoes: opcoesDosValores(itens, de),
          // The computed key sends just the filter that changed, by its field name.
          aoMudar: (novo: string) => filtrar({ [campo]: novo }),
        }))}
        mostrando={visiveis.length}
        total={itens.length}
        nomeDoItem={['rubrica', 'rubricas']}
        aoLimpar={() => filtrar(SEM_FILTROS)}
      />
      <DataTable
        noEndereco
        columns={COLUNAS}
        data={visiveis}
        getRowId={({ linha }) => linha.id}
        aoAbrir={({ linha }) => abrir(linha.codigo)}
        emptyMessage={
          itens.length
            ? 'Nenhuma rubrica com essa busca.'
            : 'Esta empresa ainda não tem rubricas. Importe a tabela em eSocial → Rubricas, ou crie uma em "Verbas da folha".'
        }
      />
      {aviso && <Aviso gravidade="info">{aviso}</Aviso>}
    </>
  )
}
