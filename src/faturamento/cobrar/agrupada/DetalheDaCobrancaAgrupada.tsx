/*
 * Shows one grouped charge as it stands today and offers what can be done with it. The charge is
 * read by id, its invoices are read from the ids it holds, and situacaoDaCobranca combines both
 * with the day into balance, lines and warnings. Until all of that is read there is neither
 * content nor footer, so nobody acts on a partial balance. The actions get the same charge and
 * invoices that produced the figures on screen.
 */
import { useState } from 'react'
import { useImpressaoDepoisDeLer } from '@/comunicacao/publicados/useImpressaoDepoisDeLer'
import { dataHoraBr, diaBr, mesBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Gravidade } from '@/data/ui/avisos/gravidade'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Janela } from '@/data/ui/janelas/Janela'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useCadastrosDaCobranca } from '../useCadastrosDaCobranca'
import { useEnvioAoCliente } from '../useEnvioAoCliente'
import { acaoDaCobrancaAgrupada } from './acoes'
import { ReceberCobranca } from './ReceberCobranca'
import { SeloDaCobranca } from './SeloDaCobranca'
import {
  type LinhaDeAgora,
  motivoParaNaoDesfazer,
  numeroDaLinha,
  SITUACOES_DA_LINHA,
  type SituacaoDaCobranca,
  situacaoDaCobranca,
} from './situacaoDaCobranca'
import { COBRANCA_SUMIU, type CobrancaAgrupada, type FaturasPorId } from './tipos'
import { useFaturasDaCobranca } from './useFaturasDaCobranca'

/**
 * Kept outside the components because no column depends on props or state. The rows are the
 * computed lines of the situation, so Recebido and Falta are today's figures rather than those of
 * when the invoices were joined.
 */
const COLUNAS: Coluna<LinhaDeAgora>[] = [
  {
    key: 'fatura',
    header: 'Fatura',
    render: linha => <ComApoio apoio={[mesBr(linha.competencia)]}>{numeroDaLinha(linha)}</ComApoio>,
  },
  { key: 'vencia', header: 'Vencia em', render: linha => diaBr(linha.vencimentoOriginal) || '—' },
  { key: 'situacao', header: 'Situação', render: linha => SITUACOES_DA_LINHA[linha.situacao] },
  {
    key: 'recebido',
    header: 'Recebido',
    align: 'right',
    render: linha => formatarCentavos(linha.recebidoDesdeCentavos),
  },
  { key: 'falta', header: 'Falta', align: 'right', render: linha => formatarCentavos(linha.saldoAgoraCentavos) },
]

/**
 * Lists the possible warnings in display order, blocking ones first, each paired with its text or
 * with a falsy value when its condition fails. An active charge with 5000 cents owing and a failed
 * reminder shows the reminder warning; at balance 0 the same reminder is left out.
 */
function avisosDaCobranca(cobranca: CobrancaAgrupada, { saldoCentavos, avisos }: SituacaoDaCobranca) {
  const { avisoDaRegua: regua, ultimoEnvio: envio, status } = cobranca
  // Shared by the failed and the successful sending texts, of which at most one appears, since
  // they test envio.ok in opposite ways.
  const doEnvio = envio && `${dataHoraBr(envio.em)}, para ${envio.paraMascarado || 'ninguém'}, por ${envio.porNome}`
  const todos: [Gravidade, unknown][] = [
    [
      'impede',
      status === 'ativa' && saldoCentavos > 0 && regua && `Régua de cobrança em ${diaBr(regua.em)}: ${regua.texto}`,
    ],
    ['impede', envio && !envio.ok && `O último envio falhou: ${doEnvio}${envio.erro ? ` — ${envio.erro}` : ''}.`],
    ...avisos.map((aviso): [Gravidade, string] => ['atencao', aviso]),
    [
      'info',
      status === 'desfeita' &&
        `Desfeita em ${dataHoraBr(cobranca.desfeitaEm)} por ${cobranca.desfeitaPorNome}: “${cobranca.motivoDesfazer}”. As faturas voltaram a ser cobradas separadas.`,
    ],
    ['info', envio?.ok && `Último envio ao pagador: ${doEnvio}.`],
  ]
  // Drops the entries whose condition failed; the type guard is what lets callers treat the
  // remaining text as a string.
  return todos.filter((aviso): aviso is [Gravidade, string] => !!aviso[1])
}

/**
 * Undoing depends on the editar permission, while sending and receiving also need deve, so they
 * vanish once nothing is owed. Printing has no such condition. The parent mounts this for active
 * charges, so status is not checked again here.
 */
function AcoesDaCobranca({
  cobranca,
  faturas,
  deve,
}: {
  cobranca: CobrancaAgrupada
  faturas: FaturasPorId
  deve: boolean
}) {
  const notificar = useToast()
  const { ator } = useAuth()
  const { mandarCobranca, papelDaCobranca } = useEnvioAoCliente()
  const abrirPapelLido = useImpressaoDepoisDeLer()
  // A single state holds the current step, so sending, receiving and undoing exclude one another.
  // Undefined means idle.
  const [agora, setAgora] = useState<'enviar' | 'receber' | 'desfazer'>()
  const parar = () => setAgora(undefined)
  const edita = !!ator && atorPode(ator, 'editar')

  // A refused sending comes back as ok false with its text, and the toast tells the two cases
  // apart. The step is set before the wait so the buttons lock, and released after the notice.
  async function mandar() {
    setAgora('enviar')
    const { ok, texto } = await mandarCobranca(cobranca, faturas)
    notificar(texto, ok ? 'success' : 'error')
    parar()
  }

  // The returned sentence goes to JanelaDeMotivo through aoConfirmar. Errors are not caught here;
  // that window receives the wording for them in fraseDoErro.
  async function desfazer(motivo: string) {
    await acaoDaCobrancaAgrupada({ acao: 'desfazer', id: cobranca.id, motivo })
    return 'Cobrança desfeita — as faturas voltam a ser cobradas separadas.'
  }

  // The undo window stays mounted and opens through aberto, whereas ReceberCobranca is mounted on
  // demand and so starts with fresh state each time. The reason typed for undoing is checked by
  // motivoParaNaoDesfazer, which also gets the charge and its invoices.
  return (
    <>
      {edita && (
        <Botao variante="fantasma" disabled={!!agora} onClick={() => setAgora('desfazer')}>
          Desfazer
        </Botao>
      )}
      <Botao
        variante="secundario"
        onClick={() => abrirPapelLido(() => papelDaCobranca(cobranca, faturas), 'a cobrança')}
      >
        Imprimir
      </Botao>
      {edita && deve && (
        <>
          <Botao variante="secundario" disabled={agora === 'enviar'} onClick={mandar}>
            {agora === 'enviar' ? 'Enviando…' : 'Mandar ao pagador'}
          </Botao>
          <Botao disabled={agora === 'enviar'} onClick={() => setAgora('receber')}>
            Receber
          </Botao>
        </>
      )}
      {agora === 'receber' && <ReceberCobranca cobranca={cobranca} faturas={faturas} aoFechar={parar} />}
      <JanelaDeMotivo
        aberto={agora === 'desfazer'}
        titulo={`Desfazer a cobrança ${cobranca.numero}`}
        resumo="Cada fatura volta ao seu vencimento e é cobrada sozinha."
        rotulo="Motivo"
        botao="Desfazer a cobrança"
        conferir={motivo => motivoParaNaoDesfazer(cobranca, faturas, motivo)}
        oQueSeFazia="desfazer a cobrança"
        fraseDoErro={mensagemDeErroDaFatura}
        aoFechar={parar}
        aoConfirmar={desfazer}
      />
    </>
  )
}

/**
 * Receives a situation already computed and calculates nothing itself, so the balance in the
 * indicator and the lines in the table come from the same reckoning. The total at joining stays
 * beside the current balance for comparison.
 */
const Conteudo = ({ cobranca, situacao }: { cobranca: CobrancaAgrupada; situacao: SituacaoDaCobranca }) => (
  <>
    {avisosDaCobranca(cobranca, situacao).map(([gravidade, texto]) => (
      <Aviso key={texto} gravidade={gravidade}>
        {texto}
      </Aviso>
    ))}
    <Indicadores
      itens={[
        {
          rotulo: 'Falta receber',
          valor: formatarCentavos(situacao.saldoCentavos),
          apoio: <SeloDaCobranca estado={situacao.estado} />,
        },
        { rotulo: 'Total ao juntar', valor: formatarCentavos(situacao.totalOriginalCentavos) },
        { rotulo: 'Vencimento', valor: diaBr(cobranca.vencimento) },
      ]}
    />
    <DataTable columns={COLUNAS} data={situacao.linhas} getRowId={linha => linha.faturaId} pageSize={30} />
  </>
)

export function DetalheDaCobrancaAgrupada({ id, aoFechar }: { id: string; aoFechar: () => void }) {
  const { data: cobranca, carregando: lendo, erro: erroAoLer } = useDoc('cobrancas_agrupadas', id)
  // Hooks must run on every render, so an empty list stands in until the charge arrives with its
  // ids.
  const { faturas, carregando, erro } = useFaturasDaCobranca(cobranca?.faturaIds ?? [])
  const { hoje, nomeDoCliente, nomeDaEmpresa, ...cadastros } = useCadastrosDaCobranca()
  // The first failure found is the one shown. A missing charge is reported after reading ends,
  // because before that an absent document just means it is still loading.
  const falha =
    (erroAoLer && mensagemDeErro(erroAoLer, 'ler a cobrança')) ||
    erro ||
    cadastros.erro ||
    (!lendo && !cobranca && COBRANCA_SUMIU)
  // Stays falsy while anything is loading or has failed: computing with half the invoices would
  // give a wrong balance. When it is truthy the charge is certainly present, which the JSX below
  // relies on.
  const situacao =
    cobranca && !falha && !carregando && !cadastros.carregando && situacaoDaCobranca(cobranca, faturas, hoje)
  // An undone charge can still be consulted but has no footer. In the body, a failure replaces the
  // skeleton, so an error does not look like endless loading.
  return (
    <Janela
      open
      size="lg"
      title={`Cobrança ${cobranca?.numero ?? ''}`}
      subtitulo={cobranca && `${nomeDoCliente(cobranca.pagadorClienteId)} · ${nomeDaEmpresa(cobranca.empresaId)}`}
      aoFechar={aoFechar}
      footer={
        situacao &&
        cobranca.status === 'ativa' && (
          <AcoesDaCobranca cobranca={cobranca} faturas={faturas} deve={situacao.saldoCentavos > 0} />
        )
      }
    >
      <div className="flex flex-col gap-3">
        {falha && (
          <Aviso gravidade="impede" papel="alert">
            {falha}
          </Aviso>
        )}
        {situacao ? <Conteudo cobranca={cobranca} situacao={situacao} /> : !falha && <Esqueleto linhas={5} />}
      </div>
    </Janela>
  )
}
