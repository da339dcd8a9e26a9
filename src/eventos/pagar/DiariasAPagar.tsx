/*
 * Lets the user filter, mark and pay the diárias of a period. filaDasDiarias builds one queue from
 * dados, and the indicators, buttons and table work on subsets of it. Marks are kept as ids and
 * matched against the queue on each render, so the rows used are the current ones. Each window
 * opens from its own piece of state and is unmounted when that is cleared; generating a file or
 * paying outside the system also rewrites the marks.
 */
import { Landmark } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { JanelaDasContasQuePagam } from '@/financeiro/remessa/JanelaDasContasQuePagam'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import type { PeriodoDosEventos } from '../noite/periodo'
import type { DadosDosEventos } from '../noite/useDadosDosEventos'
import { temValorCorrigido } from '../pagamentoDaPresenca'
import { SITUACOES_DA_DIARIA } from '../remessas/estadoDasDiarias'
import { LinhaDoTempoDaDiaria } from '../remessas/LinhaDoTempoDaDiaria'
import { ChaveDoRecibo } from './ChaveDoRecibo'
import { acaoDasDiarias } from './chamadas'
import { colunasDasDiarias } from './colunasDasDiarias'
import { DeNoitesAnteriores } from './DeNoitesAnteriores'
import { DIARIAS_POR_ARQUIVO } from './elegibilidade'
import { filaDasDiarias, type LinhaDaFila } from './filaDasDiarias'
import { JanelaDaCorrecao } from './JanelaDaCorrecao'
import { JanelaDoLote } from './JanelaDoLote'
import { JanelaPorFora } from './JanelaPorFora'
import { perguntaDeAlinhar, perguntaDeSoltar, somarDiarias } from './perguntasDaFila'

/**
 * Empty text means no restriction, so this serves both as the starting state and as what clearing
 * the filters restores.
 */
const SEM_FILTROS = { busca: '', casa: '', situacao: '' }

interface Props {
  dados: DadosDosEventos
  periodo: PeriodoDosEventos
  /**
   * Receives the earliest waiting day found by DeNoitesAnteriores.
   */
  aoMostrarDesde: (dia: Dia) => void
}

export function DiariasAPagar({ dados, periodo, aoMostrarDesde }: Props) {
  const { ator } = useAuth()
  const [{ busca, casa, situacao }, mudar] = useFiltrosDaTela(SEM_FILTROS, 'diarias')
  const { ids: marcadas, marca, definir } = useMarcados()
  // JanelaDoLote exists only while this is true, so each opening takes a fresh snapshot of the
  // chosen rows.
  const [gerando, setGerando] = useState(false)
  const [vendoContas, setVendoContas] = useState(false)
  // A list, because it is filled from two places: the button passes the marked rows, cut to
  // DIARIAS_POR_ARQUIVO, and the table passes a single row. Empty means the window is closed.
  const [porFora, setPorFora] = useState<readonly LinhaDaFila[]>([])
  const [corrigindo, setCorrigindo] = useState<LinhaDaFila | null>(null)
  const [vendo, setVendo] = useState<LinhaDaFila | null>(null)
  const { gravar, gravando } = useGravacao()
  const edita = !!ator && atorPode(ator, 'editar')
  // Being Admin is not enough alone: without the 'editar' permission, paying outside the system
  // stays unavailable too.
  const administra = edita && temPapel(ator, 'Admin')

  const remessas = useMemo(() => mapaPorId(dados.remessas), [dados.remessas])
  const fichas = useMemo(() => mapaPorId(dados.prestadores), [dados.prestadores])
  // Taken out of dados so that the queue is rebuilt when these change, and not whenever the
  // enclosing object is a new one.
  const { eventos, presencasIdx } = dados
  const fila = useMemo(
    () => filaDasDiarias({ eventos, presencasIdx, fichas, remessas }),
    [eventos, presencasIdx, fichas, remessas],
  )
  // All the conditions must hold together, and an empty casa or situacao lets every row through.
  // The search looks at the person, house, function and Pix key.
  const vistas = useMemo(
    () =>
      fila.filter(
        linha =>
          (!casa || linha.presenca.localNome === casa) &&
          (!situacao || linha.situacao === situacao) &&
          textoCasa(busca, linha.presenca.prestadorNome, linha.presenca.localNome, linha.presenca.funcao, linha.pix),
      ),
    [fila, busca, casa, situacao],
  )
  // A row with a motivo cannot be paid. This starts from the whole queue, so the "Prontas para
  // pagar" total does not move when the user filters the table.
  const pagaveis = fila.filter(({ motivo }) => !motivo)
  // A marked row that has left the queue or gained a motivo drops out here even if its id is still
  // marked. One merely hidden by a filter stays in, and goes into the file.
  const escolhidas = pagaveis.filter(({ id }) => marcadas.has(id))
  // Marking all takes only what the filters show: with 10 payable rows and 4 of them in the chosen
  // house, the button marks those 4. Once anything is chosen, the same button clears the marks
  // instead.
  const aMarcar = vistas.filter(({ motivo }) => !motivo)
  const presas = fila.filter(linha => linha.situacao === 'presa')
  // Rows with no vagaCentavos, or zero, have nothing to be aligned to. A value someone corrected
  // is spared, unless an alignment or a change of function came at the same time or later.
  const foraDaVaga = fila.filter(({ vagaCentavos, presenca }) => vagaCentavos && !temValorCorrigido(presenca))
  const noBanco = fila.filter(linha => ['em_remessa', 'aguardando'].includes(linha.situacao))

  async function alinhar() {
    const sim = await pedirConfirmacao(perguntaDeAlinhar(foraDaVaga))
    // Alignment is requested by night, not by diária: three rows from two nights send two ids.
    const eventoIds = [...new Set(foraDaVaga.map(({ evento }) => evento.id))]
    if (sim) await gravar(() => acaoDasDiarias({ acao: 'alinhar', eventoIds }), 'alinhar as diárias')
  }

  async function soltar() {
    const sim = await pedirConfirmacao(perguntaDeSoltar(presas.length))
    // These come from the same render as the number in the question, so what is sent matches what
    // the user confirmed even if the queue changed while the window was open.
    const presencaIds = presas.map(({ id }) => id)
    if (sim) await gravar(() => acaoDasDiarias({ acao: 'soltar', presencaIds }), 'devolver todas as diárias')
  }

  // A null action is one this user may not perform; seeing the details of a row stays open to
  // everyone.
  const colunas = colunasDasDiarias({
    marcar: edita ? marca : null,
    ver: setVendo,
    corrigir: edita ? setCorrigindo : null,
    pagarPorFora: administra ? linha => setPorFora([linha]) : null,
  })

  return (
    <div className="flex flex-col gap-4" aria-busy={gravando}>
      <Indicadores
        itens={[
          {
            rotulo: 'Prontas para pagar',
            valor: formatarCentavos(somarDiarias(pagaveis)),
            apoio: `${pagaveis.length} diária(s)`,
          },
          { rotulo: 'No banco', valor: formatarCentavos(somarDiarias(noBanco)), apoio: `${noBanco.length} diária(s)` },
          {
            rotulo: 'Marcadas',
            valor: formatarCentavos(somarDiarias(escolhidas)),
            apoio: `${escolhidas.length} diária(s)`,
            tom: escolhidas.length ? 'info' : 'neutro',
          },
        ]}
      />
      {edita && (
        <div className="flex flex-wrap gap-2">
          <Botao disabled={!escolhidas.length} onClick={() => setGerando(true)}>
            Gerar o arquivo do banco
          </Botao>
          <Botao
            variante="secundario"
            disabled={!aMarcar.length}
            onClick={() => definir(escolhidas.length ? [] : aMarcar.map(({ id }) => id))}
          >
            {escolhidas.length ? 'Desmarcar' : `Marcar as ${aMarcar.length} prontas`}
          </Botao>
          <OutrasAcoes>
            {administra && (
              <Botao
                variante="secundario"
                disabled={!escolhidas.length}
                onClick={() => setPorFora(escolhidas.slice(0, DIARIAS_POR_ARQUIVO))}
              >
                Já paguei por fora
              </Botao>
            )}
            <Botao
              variante="secundario"
              icone={<Landmark aria-hidden size={16} />}
              onClick={() => setVendoContas(true)}
            >
              Contas bancárias
            </Botao>
            {foraDaVaga.length > 0 && (
              <Botao variante="secundario" disabled={gravando} onClick={() => void alinhar()}>
                Alinhar {foraDaVaga.length} pelo valor da vaga
              </Botao>
            )}
            {presas.length > 0 && (
              <Botao variante="secundario" disabled={gravando} onClick={() => void soltar()}>
                Devolver {pluralizar(presas.length, 'presa', 'presas')} para a fila
              </Botao>
            )}
          </OutrasAcoes>
        </div>
      )}
      <ChaveDoRecibo />
      <DeNoitesAnteriores de={periodo.de} aoMostrar={aoMostrarDesde} />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={busca} aoMudar={texto => mudar({ busca: texto })} placeholder="Pessoa, casa, chave…" />
        }
        filtros={[
          {
            rotulo: 'Casa',
            valor: casa,
            aoMudar: nova => mudar({ casa: nova }),
            opcoes: opcoesDosValores(fila, ({ presenca }) => presenca.localNome),
            todos: 'Todas',
          },
          {
            rotulo: 'Situação',
            valor: situacao,
            aoMudar: nova => mudar({ situacao: nova }),
            opcoes: SITUACOES_DA_DIARIA,
            todos: 'Todas',
          },
        ]}
        mostrando={vistas.length}
        total={fila.length}
        nomeDoItem={['diária', 'diárias']}
        deOnde="do período"
        aoLimpar={() => mudar(SEM_FILTROS)}
      />
      <DataTable
        noEndereco="diarias"
        columns={colunas}
        data={vistas}
        getRowId={({ id }) => id}
        pageSize={50}
        emptyMessage="Nenhuma diária neste período."
      />
      {gerando && (
        <JanelaDoLote linhas={escolhidas} periodo={periodo} aoGerar={definir} aoFechar={() => setGerando(false)} />
      )}
      {porFora.length > 0 && (
        <JanelaPorFora linhas={porFora} aoPagar={() => definir([])} aoFechar={() => setPorFora([])} />
      )}
      {vendoContas && <JanelaDasContasQuePagam aoEscolher={() => {}} aoFechar={() => setVendoContas(false)} />}
      {corrigindo && <JanelaDaCorrecao presenca={corrigindo.presenca} aoFechar={() => setCorrigindo(null)} />}
      {vendo && (
        <LinhaDoTempoDaDiaria presenca={vendo.presenca} remessas={dados.remessas} aoFechar={() => setVendo(null)} />
      )}
    </div>
  )
}
