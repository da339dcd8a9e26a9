/*
 * Screen of the daily payments owed to event staff. `filaDasDiarias` turns the period's data into
 * lines, and the lists derived from them feed the totals, the buttons and the table. A line
 * without `motivo` can be paid, so it can be marked and sent to the batch window. Filters change
 * what the table shows, while totals and bulk actions work on the whole queue. Marking, correcting
 * and the bulk actions are offered only to those who can edit.
 */
import { Landmark, PencilLine } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { PeriodoDosEventos } from '@/eventos/noite/periodo'
import type { DadosDosEventos } from '@/eventos/noite/useDadosDosEventos'
import { JanelaDasContasQuePagam } from '@/financeiro/remessa/JanelaDasContasQuePagam'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { SITUACOES_DA_DIARIA, type SituacaoDaDiaria } from '../remessas/estadoDasDiarias'
import { LinhaDoTempoDaDiaria } from '../remessas/LinhaDoTempoDaDiaria'
import { ChaveDoRecibo } from './ChaveDoRecibo'
import { acaoDasDiarias } from './chamadas'
import { apoioDaLinha, filaDasDiarias, type LinhaDaFila } from './filaDasDiarias'
import { JanelaDaCorrecao } from './JanelaDaCorrecao'
import { JanelaDoLote } from './JanelaDoLote'
import { porqueNaoCorrige } from './porqueNaoCorrige'

/**
 * Typed by situation, so a new one does not compile until it is given a tone.
 */
const TONS: Readonly<Record<SituacaoDaDiaria, Tom>> = {
  pago: 'ok',
  em_remessa: 'aCaminho',
  aguardando: 'aCaminho',
  presa: 'grave',
  recusado: 'grave',
  retido: 'atencao',
  pendente: 'neutro',
}

const SITUACOES = Object.entries(SITUACOES_DA_DIARIA).map(([id, nome]) => ({ id, nome }))

const SEM_FILTROS = { busca: '', casa: '', situacao: '' }

/**
 * A line without an amount counts as zero.
 */
const somar = (linhas: readonly LinhaDaFila[]) =>
  linhas.reduce((soma, { presenca }) => soma + (presenca.diariaCentavos ?? 0), 0)

interface Props {
  dados: DadosDosEventos
  periodo: PeriodoDosEventos
}

export function DiariasAPagar({ dados, periodo }: Props) {
  const { ator } = useAuth()
  // Shared by the search box, the two selectors and the clear button. An empty string in any of
  // them means no restriction.
  const [{ busca, casa, situacao }, mudar] = useFiltrosDaTela(SEM_FILTROS, 'diarias')
  // `marcadas` may keep ids that are no longer payable, so the screen relies on `escolhidas`,
  // which checks them against the queue. `definir` takes the list of ids to be marked, and an
  // empty list clears them.
  const { ids: marcadas, marca, definir } = useMarcados()
  const [gerando, setGerando] = useState(false)
  const [vendoContas, setVendoContas] = useState(false)
  // Holds the line itself and not just a flag: it says both that the correction window is open and
  // for whom. Null closes it.
  const [corrigindo, setCorrigindo] = useState<LinhaDaFila | null>(null)
  const [vendo, setVendo] = useState<LinhaDaFila | null>(null)
  const { gravar, gravando } = useGravacao({ frase: mensagemDaRecusa })
  const edita = !!ator && atorPode(ator, 'editar')

  // Indexed by id and memoised, because the queue below depends on it and would otherwise be
  // rebuilt on every render.
  const remessas = useMemo(() => mapaPorId(dados.remessas), [dados.remessas])
  const fila = useMemo(() => filaDasDiarias(dados, remessas), [dados, remessas])
  // The conditions add up: a line must match the house, the situation and the text. The text is
  // compared with name, house, role and Pix key.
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
  // Taken from the whole queue, so the total ready to pay does not change when someone filters the
  // table.
  const pagaveis = fila.filter(({ motivo }) => !motivo)
  // A marked line hidden by a filter still counts and still goes to the batch. One that gained a
  // `motivo` after being marked drops out by itself.
  const escolhidas = pagaveis.filter(({ id }) => marcadas.has(id))
  // Only what is in view gets marked by the button: with 40 payable lines and a filter showing 12
  // of them, it marks 12.
  const aMarcar = vistas.filter(({ motivo }) => !motivo)
  const presas = fila.filter(linha => linha.situacao === 'presa')
  // Lines carrying a `vagaCentavos`, the amount that the alignment total uses in place of the
  // current one. Missing and zero are both left out.
  const foraDaVaga = fila.filter(({ vagaCentavos }) => vagaCentavos)
  // Both situations count as being at the bank, so the indicator adds them together.
  const noBanco = fila.filter(linha => ['em_remessa', 'aguardando'].includes(linha.situacao))

  // Shows the total now and the total after, then sends the request only if confirmed. For two
  // lines at 15000 whose vacancy pays 18000, the window shows 30000 and 36000.
  async function alinhar() {
    const n = foraDaVaga.length
    const rotulo = n === 1 ? 'Alinhar a diária' : `Alinhar ${n} diárias`
    const sim = await pedirConfirmacao({
      titulo: `${rotulo} pelo valor da vaga?`,
      tom: 'atencao',
      mensagem:
        'Cada diária passa a valer o preço atual da vaga do evento. O valor anterior de cada pessoa fica registrado.',
      detalhes: [
        { rotulo: 'Diárias', valor: n },
        { rotulo: 'Total hoje', valor: formatarCentavos(somar(foraDaVaga)) },
        {
          rotulo: 'Total pela vaga',
          valor: formatarCentavos(foraDaVaga.reduce((soma, { vagaCentavos }) => soma + (vagaCentavos ?? 0), 0)),
        },
      ],
      confirmar: rotulo,
    })
    // The request goes by event and not by person, so repeated events are merged: three lines
    // spread over two nights send two ids.
    const eventoIds = [...new Set(foraDaVaga.map(({ evento }) => evento.id))]
    if (sim) await gravar(() => acaoDasDiarias({ acao: 'alinhar', eventoIds }), 'alinhar as diárias')
  }

  // Returns to the queue the lines marked as in a remittance that no recorded remittance contains.
  // The warning matters: if the old file already reached the bank, generating another would pay
  // people twice.
  async function soltar() {
    const n = presas.length
    const sim = await pedirConfirmacao({
      titulo: n === 1 ? 'Devolver a diária presa para a fila?' : `Devolver as ${n} diárias presas para a fila?`,
      tom: 'atencao',
      mensagem:
        'Estas diárias estão marcadas como "em remessa", mas nenhuma remessa registrada contém essas diárias. Devolver para a fila permite gerar a remessa de novo.',
      detalhes: [{ rotulo: 'Diárias presas', valor: n }],
      aviso: 'Se você já subiu no banco o arquivo antigo dessas diárias, não devolva — o pessoal receberia duas vezes.',
      confirmar: 'Devolver para a fila',
      cancelar: 'Voltar',
    })
    // Unlike the alignment, this goes by line id, so only the stuck lines are named in the
    // request.
    const presencaIds = presas.map(({ id }) => id)
    if (sim) await gravar(() => acaoDasDiarias({ acao: 'soltar', presencaIds }), 'devolver todas as diárias')
  }

  // In each data column `accessor` gives the plain value used for sorting, and `render` gives what
  // is drawn.
  const colunas: Coluna<LinhaDaFila>[] = [
    {
      key: 'pessoa',
      header: 'Pessoa',
      sortable: true,
      accessor: ({ presenca }) => presenca.prestadorNome,
      cede: { peso: 1, minimoPx: 280 },
      // The checkbox appears only for an editor and a payable line. Otherwise the same name and
      // supporting text are shown without it.
      render: linha =>
        edita && !linha.motivo ? (
          <LinhaDeMarcar {...marca(linha.id)} detalhe={apoioDaLinha(linha)} className="!py-0">
            {linha.presenca.prestadorNome}
          </LinhaDeMarcar>
        ) : (
          <ComApoio apoio={[apoioDaLinha(linha)]}>{linha.presenca.prestadorNome}</ComApoio>
        ),
    },
    {
      key: 'situacao',
      header: 'Situação',
      sortable: true,
      // Uses the label and not the internal code, so the order follows the words on screen.
      accessor: linha => SITUACOES_DA_DIARIA[linha.situacao],
      // The reason for not paying is shown only for pending and refused lines. The reason returned
      // with the payment is shown in any situation where there is one.
      render: linha => (
        <ComApoio
          apoio={[
            ['pendente', 'recusado'].includes(linha.situacao) && linha.motivo,
            linha.presenca.pagamentoRetornoMotivo,
          ]}
        >
          <Selo tom={TONS[linha.situacao]} quebra>
            {SITUACOES_DA_DIARIA[linha.situacao]}
          </Selo>
        </ComApoio>
      ),
    },
    {
      key: 'diaria',
      header: 'Diária',
      align: 'right',
      sortable: true,
      // Kept in cents as a number, since formatted text would sort 1.000,00 before 200,00.
      accessor: ({ presenca }) => presenca.diariaCentavos ?? 0,
      render: ({ presenca }) => formatarCentavos(presenca.diariaCentavos ?? 0),
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      // The history is open to whoever sees the screen. The pencil also needs edit permission and
      // a payment for which `porqueNaoCorrige` finds no objection.
      render: linha => (
        <span className="flex justify-end">
          <Botao variante="escritorio" onClick={() => setVendo(linha)}>
            Histórico
          </Botao>
          {edita && !porqueNaoCorrige(linha.presenca) && (
            <BotaoIcone
              title={`Corrigir o valor desta diária (${primeiroNome(linha.presenca.prestadorNome)})`}
              onClick={() => setCorrigindo(linha)}
            >
              <PencilLine aria-hidden size={16} />
            </BotaoIcone>
          )}
        </span>
      ),
    },
  ]

  return (
    <div className="flex flex-col gap-4" aria-busy={gravando}>
      <Indicadores
        itens={[
          {
            rotulo: 'Prontas para pagar',
            valor: formatarCentavos(somar(pagaveis)),
            apoio: `${pagaveis.length} diária(s)`,
          },
          { rotulo: 'No banco', valor: formatarCentavos(somar(noBanco)), apoio: `${noBanco.length} diária(s)` },
          {
            rotulo: 'Marcadas',
            valor: formatarCentavos(somar(escolhidas)),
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
          <Botao variante="secundario" icone={<Landmark aria-hidden size={16} />} onClick={() => setVendoContas(true)}>
            Contas bancárias
          </Botao>
          {foraDaVaga.length > 0 && (
            <Botao variante="secundario" disabled={gravando} onClick={() => void alinhar()}>
              Alinhar {foraDaVaga.length} pelo valor da vaga
            </Botao>
          )}
          {presas.length > 0 && (
            <Botao variante="secundario" disabled={gravando} onClick={() => void soltar()}>
              Devolver {presas.length} presa(s) para a fila
            </Botao>
          )}
        </div>
      )}
      <ChaveDoRecibo />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca valor={busca} onChange={texto => mudar({ busca: texto })} placeholder="Pessoa, casa, chave…" />
        }
        filtros={[
          {
            rotulo: 'Casa',
            valor: casa,
            // Sends only the field that changed. The choices come from the whole queue, so picking
            // one house does not remove the others from the list.
            onChange: nova => mudar({ casa: nova }),
            opcoes: opcoesDosValores(fila, ({ presenca }) => presenca.localNome),
            todos: 'Todas',
          },
          {
            rotulo: 'Situação',
            valor: situacao,
            onChange: nova => mudar({ situacao: nova }),
            opcoes: SITUACOES,
            todos: 'Todas',
          },
        ]}
        mostrando={vistas.length}
        total={fila.length}
        nomeDoItem={['diária', 'diárias']}
        deOnde="do período"
        onLimpar={() => mudar(SEM_FILTROS)}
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
      {vendoContas && <JanelaDasContasQuePagam aoEscolher={() => {}} aoFechar={() => setVendoContas(false)} />}
      {corrigindo && <JanelaDaCorrecao presenca={corrigindo.presenca} aoFechar={() => setCorrigindo(null)} />}
      {vendo && (
        <LinhaDoTempoDaDiaria presenca={vendo.presenca} remessas={dados.remessas} aoFechar={() => setVendo(null)} />
      )}
    </div>
  )
}
