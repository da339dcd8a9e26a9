/*
 * Runs one open report from filters to output. The filters live in recorte, which feeds the data
 * hook; the builder registered for the report id then turns recorte and dados into lines, columns,
 * summary and notes. The table, the CSV export and the printed version all take the lines and
 * columns of that same result, which keeps them in agreement. While data loads or after an error,
 * the table gives way to a placeholder or a message and both output buttons are disabled.
 */
import { Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useNavigate } from 'react-router'
import { recebeTudo } from '@/data/leituras/recebeTudo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { opcoesDistintas } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useCabecalhoDoAlmox } from '../dados/useCabecalhoDoAlmox'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { useDestinosDoAlmoxarifado } from '../movimentar/useDestinosDoAlmoxarifado'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { CabecalhoDoAberto } from '../pagina/CabecalhoDoAberto'
import { type RelatorioDoCatalogo, recorteInicial } from './catalogo'
import { construirRelatorio } from './construirRelatorio'
import { exportarCsvDoRelatorio, nomeDeArquivoDoRelatorio } from './csvDoRelatorio'
import { descreverFiltros } from './descricaoDosFiltros'
import { FiltrosDoRelatorio } from './FiltrosDoRelatorio'
import type { IdDoRelatorio, RecorteDoRelatorio, ResultadoDoRelatorio } from './modelo'
import { abrirRelatorioDoAlmox } from './papelDoRelatorio'
import { useDadosDosRelatorios } from './useDadosDosRelatorios'

interface LinhaNaTela {
  chave: string
  /** Falta na linha do total. */
  linha?: unknown
}

/**
 * Reports whose figures come from material handed out or from who launched it; with partial access
 * their sums are incomplete, so these ids get the note below.
 */
const DO_QUE_SE_ENTREGOU: readonly IdDoRelatorio[] = ['reposicao', 'consumo', 'abc', 'na-rua', 'por-usuario']
const NOTA_DE_QUEM_E_LIMITADO =
  'Seu acesso é a algumas empresas, clientes ou postos: o material entregue aos outros não entra nestas contas.'
const TOTAL: LinhaNaTela = { chave: 'total' }
const LINHAS_POR_PAGINA = 50
const FUNDO = { grave: 'bg-red-50!', atencao: 'bg-amber-50!', neutro: '' }

function TabelaDoRelatorio({ resultado }: { resultado: ResultadoDoRelatorio }) {
  const { linhas, colunas, vazio } = resultado
  // The total row exists only if some column carries a total; a report without one gets no empty
  // last row.
  const temTotal = colunas.some(({ total }) => total)
  return (
    <DataTable
      data={linhas.map((linha): LinhaNaTela => ({ chave: resultado.chave(linha), linha }))}
      columns={colunas.map(
        (coluna, i): Coluna<LinhaNaTela> => ({
          key: coluna.id,
          header: coluna.titulo,
          align: coluna.numero ? 'right' : undefined,
          render({ linha }) {
            // In the total row, the first column shows the word Total unless it has a total of its
            // own. In the ABC report, for example, the # column reads Total, the value column
            // shows the sum and the rest stay blank.
            if (linha === undefined) return coluna.total ?? (i === 0 ? 'Total' : '')
            return coluna.celula?.(linha) ?? coluna.texto(linha)
          },
        }),
      )}
      getRowId={({ chave }) => chave}
      classeDaLinha={({ linha }) => linha !== undefined && FUNDO[resultado.tomDaLinha?.(linha) ?? 'neutro']}
      total={temTotal ? TOTAL : undefined}
      pageSize={LINHAS_POR_PAGINA}
      emptyMessage={vazio}
    />
  )
}

interface Props extends PropsDaAbaDoAlmox {
  relatorio: RelatorioDoCatalogo
}

export function TelaDoRelatorio({ relatorio, cadastro, irPara }: Props) {
  const { id, nome, resumo: explicacao, filtros } = relatorio
  const [endereco] = useParametrosDaUrl()
  const navegar = useNavigate()
  const notificar = useToast()
  const { ator } = useAuth()
  const marca = useCabecalhoDoAlmox()
  const { clientes, clientePorId } = useLugaresDoAlmox()
  const { pessoas, postos, pessoaPorId, postoPorId } = useDestinosDoAlmoxarifado()
  // The initialiser runs once per mount, so a later change in the URL does not reach recorte by
  // itself. It arrives only because AbaRelatorios uses the URL as key and mounts a fresh screen,
  // which also discards the filters chosen by hand.
  const [recorte, setRecorte] = useState(() => recorteInicial(id, endereco))
  const { dados, carregando, erro } = useDadosDosRelatorios(id, recorte, cadastro)
  // Built on each change of recorte or dados, before the loading and error checks below, so a
  // builder has to cope with the dados the hook returns while still loading.
  const resultado = useMemo(() => construirRelatorio[id](recorte, dados), [id, recorte, dados])
  const { linhas, colunas, resumo, tituloDoPapel } = resultado
  // Quem só atende alguns clientes não lê o que saiu para os outros: as somas são só do que ele vê, e isso se diz.
  const limitado = !recebeTudo('almox_movimentos')
  const notas =
    limitado && DO_QUE_SE_ENTREGOU.includes(id) ? [...resultado.notas, NOTA_DE_QUEM_E_LIMITADO] : resultado.notas
  // Merging over the current state, not over the recorte of this render, keeps two changes made in
  // a row from erasing each other.
  const mudar = (campos: Partial<RecorteDoRelatorio>) => setRecorte(atual => ({ ...atual, ...campos }))

  // A truthy return is the message of what went wrong and goes to an error toast. The whole of
  // linhas is handed over, not just the 50 of the current page, and the filters are turned into a
  // description with ids replaced by names.
  function imprimir() {
    const problema = abrirRelatorioDoAlmox({
      titulo: nome,
      tituloDoPapel,
      marca,
      colunas,
      linhas,
      resumo,
      explicacao,
      notas,
      filtros: descreverFiltros(filtros, recorte, {
        hoje: dados.hoje,
        locais: dados.locais,
        cliente: um => clientePorId.get(um)?.nome ?? '—',
        posto: um => postoPorId.get(um)?.nome ?? '—',
        pessoa: um => pessoaPorId.get(um)?.nome ?? '—',
        // The name comes from the documents of the period, as there is no map of users here; if
        // none of them belongs to that uid, a dash is used.
        usuario: um => dados.documentosDoPeriodo.find(({ criadoPor }) => criadoPor?.uid === um)?.criadoPor?.nome ?? '—',
      }),
      emitidoPor: ator?.nome ?? '',
    })
    if (problema) notificar(problema, 'error')
  }

  return (
    <>
      <CabecalhoDoAberto lista="Relatórios" aoVoltar={() => irPara('relatorios')} titulo={nome}>
        {id === 'reposicao' && (
          <Botao variante="secundario" onClick={() => navegar('/app/compras?nova=sim')}>
            Abrir pedido de compra
          </Botao>
        )}
        <BotaoDeExportar
          disabled={carregando || !!erro}
          exportar={() => exportarCsvDoRelatorio(colunas, linhas, nomeDeArquivoDoRelatorio(nome, dados.hoje))}
        />
        <Botao
          variante="secundario"
          icone={<Printer aria-hidden size={16} />}
          disabled={carregando || !!erro}
          onClick={imprimir}
        >
          Imprimir / PDF
        </Botao>
      </CabecalhoDoAberto>
      <FiltrosDoRelatorio
        relatorio={relatorio}
        recorte={recorte}
        mudar={mudar}
        semDiaPassado={limitado}
        dados={dados}
        opcoes={{
          clientes: opcoesDistintas(
            clientes,
            um => um.id,
            (_, um) => um.nome,
          ),
          postos,
          pessoas,
        }}
      />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui montar o relatório: ${erro}`} />
      ) : carregando ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <>
          <AntesDaLista>
            <Indicadores itens={[...resumo]} />
            <div className="flex max-w-prose flex-col gap-1 text-xs leading-4 text-slate-600">
              {notas.map(nota => (
                <p key={nota}>{nota}</p>
              ))}
            </div>
          </AntesDaLista>
          <TabelaDoRelatorio resultado={resultado} />
        </>
      )}
    </>
  )
}
