/*
 * Shows how long each base point was covered in a period, one row per time window of a round. The
 * server computes the rows for the chosen dates; search, client and post then filter them in the
 * browser, and the totals, the printed report and the CSV all start from those filtered rows.
 * Client and post names come from two other collections, so printing and exporting are tied to the
 * state of those reads. Opening a row shows its nights below it.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { ChevronDown, ChevronRight, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type EstadoDaLeitura, estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { useLeitura } from '@/data/leituras/useLeitura'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDoAtalhoDeMes, periodoValido } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import {
  type LinhaDeAderencia,
  MAXIMO_DE_DIAS_DA_ADERENCIA,
  type SemanaDaTendencia,
  textoDoRisco,
  totaisDaAderencia,
} from './aderencia'
import { NoitesDaLinha } from './NoitesDaLinha'
import { relatorioDeAderencia } from './papel/relatorioDeAderencia'
import {
  emPct,
  NOME_DO_VEREDITO,
  nomeDaRonda,
  planilhaDaAderencia,
  TOM_DO_RISCO,
  TOM_DO_VEREDITO,
  vereditoDaLinha,
} from './textosDaAderencia'
import { formatarMinutos } from './vereditoDaJanela'

/** Dois meses de muitas rondas são gigabytes de trilhas a reler. */
const aderenciaDasRondas = noServidor<typeof import('./servidor/aderenciaDasRondas.funcao')>('aderenciaDasRondas', {
  prazoMs: 5 * 60_000,
})

/**
 * Serves both as the starting value and as what the clear button restores. The period is kept
 * apart, so clearing the filters leaves the dates alone.
 */
const SEM_FILTROS = { busca: '', cliente: '', posto: '' }

/**
 * The cell has room only for the start of the week and its percentage; the counts behind that
 * percentage go in this tooltip.
 */
const dicaDaSemana = ({ inicio, fim, noites, cumpridas, descumpridas }: SemanaDaTendencia): string =>
  `Semana de ${diaBr(inicio)} a ${diaBr(fim)}: ${noites} noite(s), ${cumpridas} cumprida(s), ${descumpridas} descumprida(s)`

/**
 * The start of the week is the React key, so a row must not carry two weeks with the same inicio.
 * With no weeks at all, a dash takes the place of the list.
 */
const Tendencia = ({ semanas }: { semanas: readonly SemanaDaTendencia[] }) =>
  semanas.length ? (
    <span className="flex max-w-34 flex-wrap gap-x-3 text-xs tabular-nums max-sm:justify-end">
      {semanas.map(semana => (
        <span key={semana.inicio} title={dicaDaSemana(semana)} className="whitespace-nowrap">
          <span className="text-slate-600">{diaEMes(semana.inicio)}</span>{' '}
          <span className="font-medium">{emPct(semana.pct)}</span>
        </span>
      ))}
    </span>
  ) : (
    '—'
  )

/**
 * Built again on each render, because the first column closes over the rows that are open now and
 * over the function that toggles them.
 */
function colunas(abertas: readonly string[], alternar: (chave: string) => void, lugares: Lugares) {
  const lista: Coluna<LinhaDeAderencia>[] = [
    {
      key: 'ronda',
      header: 'Ronda',
      sortable: true,
      // The four sortable columns are the ones with an accessor: it gives the plain value, while
      // render is free to return markup.
      accessor: ({ rondaNome }) => rondaNome,
      render: linha => {
        const { chave, rondaNome, inicio, fim, horarioVariou } = linha
        // Uses the same chave as the table's row id and the detail below the row, so that the
        // arrow and the open detail agree. The name alone would not do, since one round can have
        // several windows; that is also why the button's title includes the hours.
        const aberta = abertas.includes(chave)
        return (
          <span className="-ml-2 flex items-center gap-1">
            <BotaoIcone
              title={`Noites de ${rondaNome} ${inicio}–${fim}`}
              aria-expanded={aberta}
              onClick={() => alternar(chave)}
            >
              {aberta ? <ChevronDown aria-hidden size={16} /> : <ChevronRight aria-hidden size={16} />}
            </BotaoIcone>
            <span className="min-w-0">
              <ComApoio
                apoio={[
                  <>
                    {inicio}–{fim}
                    {horarioVariou && (
                      <span title="O horário mudou no período; cada noite seguiu a regra dela"> · horário mudou</span>
                    )}
                  </>,
                ]}
              >
                {nomeDaRonda(linha)}
              </ComApoio>
            </span>
          </span>
        )
      },
    },
    {
      key: 'cliente',
      header: 'Cliente e posto',
      cede: { peso: 2, minimoPx: 130 },
      render: ({ clienteId, postoId }) => (
        <ComApoio apoio={[lugares.posto(postoId)]}>{lugares.cliente(clienteId)}</ComApoio>
      ),
    },
    {
      key: 'meta',
      header: 'Meta',
      align: 'right',
      render: ({ metaPct, metaVariou }) => (
        <>
          {emPct(metaPct)}
          {metaVariou && <span title="A meta mudou no período; cada noite foi julgada pela meta dela">*</span>}
        </>
      ),
    },
    {
      key: 'noPonto',
      header: 'No ponto',
      align: 'right',
      sortable: true,
      accessor: ({ noPonto }) => noPonto,
      // The required time appears only when it is above zero; otherwise the cell shows just the
      // minutes on the point.
      render: ({ noPonto, exigidoMin }) => (
        <ComApoio apoio={[exigidoMin > 0 && `exigido ${formatarMinutos(exigidoMin)}`]}>
          {formatarMinutos(noPonto)}
        </ComApoio>
      ),
    },
    {
      key: 'pct',
      header: '%',
      align: 'right',
      sortable: true,
      accessor: ({ pct }) => pct,
      // The verdict is worked out from the whole row, not from the percentage alone, and the same
      // verdict picks both the seal's text and its tone.
      render: linha => {
        const veredito = vereditoDaLinha(linha)
        return (
          <ComApoio
            apoio={[
              <Selo key="veredito" discreto tom={TOM_DO_VEREDITO[veredito]}>
                {NOME_DO_VEREDITO[veredito]}
              </Selo>,
            ]}
          >
            {emPct(linha.pct)}
          </ComApoio>
        )
      },
    },
    {
      key: 'noites',
      header: 'Noites',
      align: 'right',
      // Only nights already judged enter the fraction. With 5 met, 2 missed, 3 without a goal and
      // 1 in progress, the cell reads "5/7 +1"; the 3 appear only in the tooltip.
      render: ({ cumpridas: c, descumpridas: d, semMeta: s, emAndamento: e }) => (
        <span title={`${c} cumprida(s), ${d} descumprida(s), ${s} sem meta, ${e} em andamento`}>
          {c}/{c + d}
          {e > 0 && ` +${e}`}
        </span>
      ),
    },
    {
      key: 'descoberto',
      header: 'Descoberto',
      align: 'right',
      sortable: true,
      accessor: ({ descoberto }) => descoberto,
      // Any uncovered minute turns the figure amber; zero keeps the normal colour.
      render: ({ descoberto }) => (
        <span className={descoberto > 0 ? 'font-medium text-amber-800' : undefined}>{formatarMinutos(descoberto)}</span>
      ),
    },
    {
      key: 'justificativas',
      header: <span title="Justificativas · exceções sem justificativa">Justif.</span>,
      align: 'right',
      // The first number counts justifications, the second the exceptions still lacking one; only
      // the second turns red, when above zero.
      render: ({ justificativas, excecoesSemJustificativa: sem }) => (
        <>
          {justificativas} · <span className={sem > 0 ? 'font-medium text-red-700' : undefined}>{sem}</span>
        </>
      ),
    },
    { key: 'tendencia', header: 'Semanas', render: ({ tendencia }) => <Tendencia semanas={tendencia} /> },
    {
      key: 'risco',
      header: 'Meta do mês',
      // A row may come without a risk, and then shows a dash. Otherwise textoDoRisco gives the
      // sentence and a tone of its own, which TOM_DO_RISCO translates into the seal's.
      render: ({ risco }) => {
        if (!risco) return '—'
        const { tom, texto } = textoDoRisco(risco)
        return (
          <span className="block max-w-40 whitespace-normal">
            <Selo tom={TOM_DO_RISCO[tom]} quebra>
              {texto}
            </Selo>
          </span>
        )
      },
    },
  ]
  return lista
}

interface Lugares {
  /**
   * Joint state of both reads, handed to printing and exporting, since paper and spreadsheet keep
   * whatever names they were made with.
   */
  leitura: EstadoDaLeitura
  cliente: (id: string) => string
  posto: (id: string) => string
}

function useLugares(): Lugares {
  const clientes = useCollection('clientes')
  const postos = useCollection('postos')
  // Indexes both collections by id once per change in the reads, so that each cell looks up a name
  // without going through the lists.
  return useMemo(() => {
    const clientePorId = mapaPorId(clientes.data)
    const postoPorId = mapaPorId(postos.data)
    return {
      leitura: estadoDasLeituras(clientes, postos),
      // An id not found among the clients read gives a dash, never an empty cell or the raw id;
      // posts follow the same rule.
      cliente: id => clientePorId.get(id)?.nome ?? '—',
      posto: id => postoPorId.get(id)?.nome ?? '—',
    }
  }, [clientes, postos])
}

/** Quanto cada ponto base ficou coberto num período, e se o mês chega à meta. */
export function AderenciaDasRondas() {
  const identidade = useIdentidadeVisual()
  const lugares = useLugares()
  const [periodo, mudarPeriodo] = useFiltrosDaTela(periodoDoAtalhoDeMes('este-mes'))
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  // Holds the chave of each open row, so several can be open at once. Filtering does not clear it:
  // a row that was hidden while open comes back open.
  const [abertas, setAbertas] = useState<readonly string[]>([])
  // The key is made of the two dates, as in "2026-11-01 2026-11-30", so changing them asks the
  // server again, while the other filters do not. An incomplete or invalid period gives a null
  // key; the skeleton below makes the same test, so it does not wait for an answer that was not
  // asked for.
  const { atual } = useLeitura(periodoValido(periodo) ? `${periodo.de} ${periodo.ate}` : null, () =>
    aderenciaDasRondas({ de: periodo.de, ate: periodo.ate }),
  )
  const aderencia = atual?.valor
  // Before the answer, or when it failed, the list is empty, and the code below needs no special
  // case for it.
  const todas = aderencia?.linhas ?? []
  const linhas = filtrarPorValores(todas, [
    { valor: filtros.cliente, de: ({ clienteId }) => clienteId },
    { valor: filtros.posto, de: ({ postoId }) => postoId },
  ]).filter(({ rondaNome }) => textoCasa(filtros.busca, rondaNome))
  // Added up from the filtered rows, so the indicators change with the client, the post and the
  // search.
  const totais = totaisDaAderencia(linhas)
  // Makes a new array in both directions, removing the chave or adding it at the end, because
  // React would not notice a change made inside the old one.
  const alternar = (chave: string) =>
    setAbertas(abertas.includes(chave) ? abertas.filter(uma => uma !== chave) : [...abertas, chave])

  // An error of class failed-precondition already carries a sentence meant for the user and is
  // shown as it is; the others get the prefix that says what was being tried.
  const papel = useGravacao({
    frase: erro =>
      classeDoErro(erro) === 'failed-precondition'
        ? mensagemDeErro(erro)
        : `Não consegui montar o relatório: ${motivoDoErro(erro)}.`,
  })
  const imprimir = useDepoisDeLer(lugares.leitura, () => {
    // Stops before a blank report is opened, both when there is no answer yet and when the filters
    // leave no row.
    if (!aderencia || !linhas.length) throw recusa('Nada para imprimir neste período e filtro.')
    // The order matters: linhas comes after the spread and replaces the full list of the answer,
    // so the paper has the same rows as the screen. The filters in use become one line, such as a
    // client's name followed by · "norte"; unused ones are dropped first, so no stray separator is
    // left.
    const html = relatorioDeAderencia({
      ...aderencia,
      linhas,
      totais,
      marca: marcaDaIdentidade(identidade),
      nomes: lugares,
      filtros: [
        filtros.cliente && lugares.cliente(filtros.cliente),
        filtros.posto && lugares.posto(filtros.posto),
        filtros.busca && `"${filtros.busca}"`,
      ]
        .filter(Boolean)
        .join(' · '),
    })
    recusarSe(abrirPapel(html, 'o relatório de aderência'))
    return null
  })
  // Exports the filtered rows as well, in a file named after the chosen dates, like
  // "aderencia-rondas-2026-11-01-a-2026-11-30".
  const exportar = useDepoisDeLer(lugares.leitura, () =>
    exportarCsv(planilhaDaAderencia(linhas, lugares), `aderencia-rondas-${periodo.de}-a-${periodo.ate}`),
  )

  // The error, the skeleton and the result are tested separately. The month's goal adds the
  // windows at risk to those that can no longer reach it, so 2 and 1 show 3, and a single one out
  // of reach is enough for the grave tone; without a month to judge, a dash appears with the
  // reason. An empty table tells filters that hide everything from a period that has no base
  // point.
  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
        busca={<CaixaDeBusca valor={filtros.busca} aoMudar={busca => mudar({ busca })} placeholder="Buscar ronda…" />}
        filtros={[
          {
            rotulo: 'Cliente',
            valor: filtros.cliente,
            // The options come from all the rows of the period, not the filtered ones, so after
            // choosing one client the others can still be picked.
            aoMudar: cliente => mudar({ cliente }),
            opcoes: opcoesDistintas(todas, ({ clienteId }) => clienteId, lugares.cliente),
          },
          {
            rotulo: 'Posto',
            valor: filtros.posto,
            aoMudar: posto => mudar({ posto }),
            opcoes: opcoesDistintas(todas, ({ postoId }) => postoId, lugares.posto),
          },
        ]}
        mostrando={linhas.length}
        total={todas.length}
        nomeDoItem={['janela', 'janelas']}
        deOnde="do período"
        aoLimpar={() => mudar(SEM_FILTROS)}
        acoes={
          <>
            <BotaoDeExportar exportar={exportar} />
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={papel.gravando}
              onClick={() => papel.gravar(imprimir)}
            >
              Imprimir
            </Botao>
          </>
        }
      />
      {atual?.erro && <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'calcular a aderência')} />}
      {!atual && periodoValido(periodo) && <Esqueleto linhas={6} altura="h-14" />}
      {aderencia && (
        <>
          <AntesDaLista>
            <Indicadores
              itens={[
                {
                  rotulo: 'No ponto',
                  valor: emPct(totais.pct),
                  apoio: `${formatarMinutos(totais.noPonto)} de ${formatarMinutos(totais.minutosJanela)}`,
                },
                {
                  rotulo: 'Noites cumpridas',
                  valor: `${totais.cumpridas}/${totais.cumpridas + totais.descumpridas}`,
                },
                {
                  rotulo: 'Exceções sem justificativa',
                  valor: totais.excecoesSemJustificativa,
                  tom: totais.excecoesSemJustificativa ? 'grave' : 'neutro',
                },
                {
                  rotulo: 'Meta do mês',
                  valor: aderencia.mesDoRisco ? totais.emRisco + totais.naoAlcanca : '—',
                  apoio: aderencia.motivoSemRisco ?? 'em risco ou fora de alcance',
                  tom: totais.naoAlcanca ? 'grave' : totais.emRisco ? 'atencao' : 'neutro',
                },
              ]}
            />
            {aderencia.cortado && (
              <Aviso>
                O período passava de {pluralizar(MAXIMO_DE_DIAS_DA_ADERENCIA, 'dia', 'dias')}: a conta começa em{' '}
                {diaBr(aderencia.periodo.de)}.
              </Aviso>
            )}
          </AntesDaLista>
          <DataTable
            columns={colunas(abertas, alternar, lugares)}
            data={linhas}
            getRowId={({ chave }) => chave}
            aoAbrir={({ chave }) => alternar(chave)}
            detalheDaLinha={linha => abertas.includes(linha.chave) && <NoitesDaLinha linha={linha} />}
            emptyMessage={
              todas.length
                ? 'Nenhuma janela com estes filtros.'
                : 'Nenhum ponto base neste período. Ele se desenha na aba Rondas.'
            }
            noEndereco="aderencia"
          />
        </>
      )}
    </>
  )
}
