/*
 * Lists the event invoices with their totals and runs what can be done to each: print, e-mail,
 * register a payment, cancel or delete. Printing is put together in the browser from the invoice,
 * the billing data and the Pix code. The other actions go through one server function, called
 * inside gravar, after a question where money or the invoice's fate is at stake. The totals, the
 * table and the issuing window work from the same faturas reading, and the period narrows only
 * what is still to be invoiced.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { Plus, Settings } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { centavosDoTexto, diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { type AcaoDoMenu, MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { normalizarPeriodoDosEventos, type PeriodoDosEventos } from '@/eventos/noite/periodo'
import type { DadosDosEventos } from '@/eventos/noite/useDadosDosEventos'
import { qrDoPixPng } from '@/financeiro/pix/pixQr'
import { useAuth } from '@/sessao/contexto'
import { mensagemDaRecusa } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import type { FaturaDeEvento } from '../tipos'
import {
  eventosFaturaveis,
  type SituacaoDaFaturaDeEvento,
  saldoDaFaturaDeEvento,
  situacaoDaFatura,
  textoDoRecebidoEmParte,
  totaisDasFaturas,
} from './fatura'
import { JanelaDaCobranca } from './JanelaDaCobranca'
import { JanelaDaFatura } from './JanelaDaFatura'
import { papelDaFaturaDoEvento } from './papelDaFaturaDoEvento'
import { pixDaFatura } from './pixDaFatura'
import { useCobrancaDosEventos } from './useCobrancaDosEventos'

/**
 * The type argument is a type-only import, so the server module is not pulled into the browser
 * bundle. The limit of 60_000 ms gives the call one minute.
 */
const agir = noServidor<typeof import('./servidor/faturaDoEvento.funcao')>('faturaDoEvento', { prazoMs: 60_000 })

/**
 * Being a Record over the whole union, it stops compiling if a new situation is added without a
 * name and a tone.
 */
const SITUACOES: Readonly<Record<SituacaoDaFaturaDeEvento, { nome: string; tom: Tom }>> = {
  emitida: { nome: 'A vencer', tom: 'info' },
  vencida: { nome: 'Vencida', tom: 'grave' },
  paga: { nome: 'Paga', tom: 'ok' },
  rascunho: { nome: 'Rascunho', tom: 'neutro' },
  cancelada: { nome: 'Cancelada', tom: 'neutro' },
}

/**
 * Rows shown in the cancel and delete dialogs. The filter drops any row whose value is empty, such
 * as an invoice without a client name.
 */
const detalhesDa = ({ numero, clienteNome, totalCentavos, dataEmissao, eventoIds }: FaturaDeEvento) =>
  [
    { rotulo: 'Fatura', valor: numero },
    { rotulo: 'Contratante', valor: clienteNome },
    { rotulo: 'Total', valor: formatarCentavos(totalCentavos) },
    { rotulo: 'Emitida em', valor: diaBr(dataEmissao) },
    { rotulo: 'Eventos', valor: `${eventoIds.length} ${eventoIds.length === 1 ? 'evento' : 'eventos'}` },
  ].filter(({ valor }) => valor)

interface Props {
  dados: DadosDosEventos
  periodo: PeriodoDosEventos
}

export function FaturasDosEventos({ dados, periodo }: Props) {
  const { ator } = useAuth()
  const hoje = diaDeHoje()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const faturas = useCollection('eventos_faturas')
  const cobranca = useCobrancaDosEventos()
  const { gravar, gravando } = useGravacao({ frase: mensagemDaRecusa })
  const [emitindo, setEmitindo] = useState(false)
  const [ajustando, setAjustando] = useState(false)
  // With no signed-in ator every action is refused, so the buttons and menu items that depend on
  // it are not offered.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  const { clientes, eventos, presencasIdx } = dados
  // Looks up the client when printing, since the contractor's document number is read from the
  // client record and not from the invoice.
  const porId = useMemo(() => mapaPorId(clientes), [clientes])
  const faturaveis = useMemo(() => {
    const limites = normalizarPeriodoDosEventos(periodo)
    // The Set keeps one entry per house. Without it, a house with three events would be asked for
    // three times and its nights counted three times in the totals. Events without a clienteId
    // share the empty id.
    const casas = new Set(eventos.map(({ clienteId }) => clienteId ?? ''))
    return [...casas].flatMap(id => eventosFaturaveis(eventos, presencasIdx, faturas.data, id, limites))
  }, [eventos, presencasIdx, faturas.data, periodo])
  const totais = totaisDasFaturas(faturas.data, faturaveis, hoje)
  // The list also carries nights already invoiced, so they are left out of the count shown under
  // "Por faturar no período".
  const porCobrar = faturaveis.filter(({ jaFaturado }) => !jaFaturado).length
  // Newest first: the issue date and the number are joined into one text, so invoices of the same
  // day are ordered by number, higher first. toSorted returns a copy and leaves the collection's
  // array untouched.
  const emOrdem = useMemo(
    () => faturas.data.toSorted((a, b) => (a.dataEmissao + a.numero < b.dataEmissao + b.numero ? 1 : -1)),
    [faturas.data],
  )

  // Steps in order: check the billing data, open the tab, work out the Pix, draw its QR and hand
  // the paper to the tab. Problems with the Pix only warn, and the invoice still comes out.
  async function imprimir(fatura: FaturaDeEvento) {
    // Stops while the billing data is still loading or has failed; otherwise the invoice could be
    // printed without its Pix or payment instructions.
    const falta = oQueFaltaLer(cobranca.leitura)
    if (falta) return notify(falta, 'error')
    // Opened before the await below, while the browser still counts this as part of the click.
    // Opened after it, the tab could be stopped by the pop-up blocker.
    const janela = window.open('', '_blank')
    // The issuer may no longer be among the companies. Then empresa is null, and the brand falls
    // back to the emissor data kept in the invoice.
    const empresa = cobranca.empresas.find(({ id }) => id === fatura.emissor.id) ?? null
    const recebimento = cobranca.recebimentoDa(empresa)
    if (recebimento.recusa) notify(`A fatura sai SEM Pix: ${recebimento.recusa}`, 'error')
    const copiaECola = pixDaFatura(fatura, recebimento)
    const qrDataUrl = await qrDoPixPng(copiaECola)
    // Warns only when there was a Pix text to draw, so an invoice without Pix does not get a
    // second message about its QR.
    if (copiaECola && !qrDataUrl) notify('A fatura sai SEM o QR do Pix: não consegui desenhar o código.', 'error')
    const papel = papelDaFaturaDoEvento({
      fatura,
      copiaECola,
      qrDataUrl,
      clienteDocumento: porId.get(fatura.clienteId)?.cnpj,
      instrucoes: cobranca.cobranca.instrucoesPagamento ?? '',
      marca: marcaDaEmpresa(empresa ?? fatura.emissor, identidade),
    })
    // abrirPapel gives back a text when something went wrong, and that text is shown as it is.
    const problema = abrirPapel(papel, 'a fatura', janela)
    if (problema) notify(problema, 'error')
  }

  // Asks for the amount, with the open balance already filled in, and sends it as a payment.
  // Partial payments are possible because the amount can be edited.
  async function receber(fatura: FaturaDeEvento) {
    const texto = await pedirTexto({
      titulo: `Recebimento da fatura ${fatura.numero}`,
      mensagem: `Falta receber ${formatarCentavos(saldoDaFaturaDeEvento(fatura))}.`,
      rotulo: 'Valor recebido',
      umaLinha: true,
      inicial: formatarCentavos(saldoDaFaturaDeEvento(fatura)).replace(/^\D+/, ''),
      confirmar: 'Dar baixa',
    })
    // Closing the question gives null and ends quietly. An empty text goes on and is turned down
    // by the check on the amount.
    if (texto === null) return
    const valorCentavos = centavosDoTexto(texto)
    // The first test catches zero and an amount that could not be read, the second a negative one.
    if (!valorCentavos || valorCentavos < 0) return notify('Valor inválido.', 'error')
    // The call also carries the sum already received as this screen showed it, with 0 when the
    // invoice has no payment yet, and an id made for this attempt.
    await gravar(
      () =>
        agir({
          acao: 'receber',
          chave: novoId(),
          faturaId: fatura.id,
          valorCentavos,
          recebidoVistoCentavos: fatura.valorPagoCentavos ?? 0,
        }),
      'dar baixa na fatura',
    )
  }

  async function cancelar(fatura: FaturaDeEvento) {
    // A missing paid amount counts as 0. Spreading 0 adds nothing, so the warning about money
    // already received appears only when there was some.
    const { numero, valorPagoCentavos = 0 } = fatura
    const sim = await pedirConfirmacao({
      titulo: `Cancelar a fatura ${numero}?`,
      tom: 'perigo',
      mensagem:
        'Os eventos desta fatura voltam a ficar disponíveis para cobrança. A fatura não é apagada — fica no histórico como cancelada.',
      detalhes: detalhesDa(fatura),
      ...(valorPagoCentavos && {
        aviso: `Ela já recebeu ${formatarCentavos(valorPagoCentavos)}: desconte isso da próxima, ou a casa paga duas vezes.`,
      }),
      confirmar: 'Cancelar a fatura',
      cancelar: 'Manter',
    })
    // The server call happens only after a yes; declining leaves the invoice as it was.
    if (sim) await gravar(() => agir({ acao: 'cancelar', faturaId: fatura.id }), 'cancelar a fatura')
  }

  // Offered by acoesDa only for cancelled invoices, so an issued one has to be cancelled before it
  // can be deleted.
  async function excluir(fatura: FaturaDeEvento) {
    const { numero } = fatura
    const sim = await pedirConfirmacao({
      titulo: `Excluir a fatura ${numero}?`,
      tom: 'perigo',
      mensagem: `A fatura está cancelada. Ela some da lista para sempre, e o número ${numero} fica sem uso na sequência — se alguém auditar, vai perguntar o que houve com ele.`,
      detalhes: detalhesDa(fatura),
      aviso: 'Excluir não tem volta. A exclusão fica registrada na Trilha de Auditoria com o seu nome.',
      confirmar: 'Excluir a fatura',
      cancelar: 'Manter',
    })
    if (sim) await gravar(() => agir({ acao: 'excluir', faturaId: fatura.id }), 'excluir a fatura')
  }

  // Builds the menu from the status and the permissions. For someone who may edit and delete, an
  // issued invoice offers print, e-mail, payment and cancel; a paid one, print and e-mail; a
  // cancelled one, print and delete. Printing needs no permission here.
  function acoesDa(fatura: FaturaDeEvento): AcaoDoMenu[] {
    const aberta = fatura.status === 'emitida'
    // The id is made on each click, so sending the same invoice twice makes two distinct requests.
    const mandar = () => gravar(() => agir({ acao: 'mandar', chave: novoId(), faturaId: fatura.id }), 'mandar a fatura')
    return [
      { id: 'imprimir', rotulo: 'Imprimir', aoClicar: () => void imprimir(fatura) },
      ...(pode('editar') && fatura.status !== 'cancelada'
        ? [{ id: 'mandar', rotulo: 'Mandar por e-mail', aoClicar: () => void mandar() }]
        : []),
      ...(pode('editar') && aberta
        ? [
            { id: 'receber', rotulo: 'Dar baixa', aoClicar: () => void receber(fatura) },
            { id: 'cancelar', rotulo: 'Cancelar', perigo: true, aoClicar: () => void cancelar(fatura) },
          ]
        : []),
      ...(pode('excluir') && fatura.status === 'cancelada'
        ? [{ id: 'excluir', rotulo: 'Excluir', perigo: true, aoClicar: () => void excluir(fatura) }]
        : []),
    ]
  }

  const colunas: Coluna<FaturaDeEvento>[] = [
    { key: 'numero', header: 'Fatura', sortable: true, render: ({ numero }) => <b>{numero}</b> },
    { key: 'clienteNome', header: 'Contratante', sortable: true, render: ({ clienteNome }) => clienteNome },
    {
      key: 'periodoDe',
      header: 'Noites',
      // One night shows just its date; several show the count and the range, as in "3, de" the
      // first day "a" the last.
      render: ({ periodoDe, periodoAte, eventoIds }) =>
        eventoIds.length > 1 ? `${eventoIds.length}, de ${diaBr(periodoDe)} a ${diaBr(periodoAte)}` : diaBr(periodoDe),
    },
    {
      key: 'dataVencimento',
      header: 'Vencimento',
      sortable: true,
      render: ({ dataVencimento }) => diaBr(dataVencimento),
    },
    {
      key: 'totalCentavos',
      header: 'Total',
      align: 'right',
      sortable: true,
      render: ({ totalCentavos }) => formatarCentavos(totalCentavos),
    },
    {
      key: 'saldo',
      header: 'A receber',
      align: 'right',
      accessor: saldoDaFaturaDeEvento,
      // Only issued invoices show a balance; the others show a dash. The accessor still returns
      // the number for every row.
      render: fatura => (fatura.status === 'emitida' ? formatarCentavos(saldoDaFaturaDeEvento(fatura)) : '—'),
    },
    {
      key: 'status',
      header: 'Situação',
      // The situation depends on today's date as well as on the invoice, so a row can change from
      // one day to the next without any write. The accessor and the label use the same function
      // and the same hoje, which keeps them in agreement.
      accessor: fatura => situacaoDaFatura(fatura, hoje),
      render: fatura => {
        const { nome, tom } = SITUACOES[situacaoDaFatura(fatura, hoje)]
        return (
          <span className="flex flex-wrap gap-1">
            <Selo tom={tom}>{nome}</Selo>
            {fatura.semAceite && fatura.status !== 'cancelada' && <Selo tom="atencao">sem aceite</Selo>}
          </span>
        )
      },
    },
    {
      key: 'acoes',
      header: '',
      align: 'right',
      render: fatura => (
        <MenuDeAcoes rotulo="Ações" rotuloAcessivel={`Ações da fatura ${fatura.numero}`} itens={acoesDa(fatura)} />
      ),
    },
  ]

  // The window opens only once the billing data has been read, so it does not start from values
  // that are still missing.
  function ajustar() {
    const falta = oQueFaltaLer(cobranca.leitura)
    if (falta) notify(falta, 'error')
    else setAjustando(true)
  }

  return (
    <AguardarLeitura leitura={estadoDasLeituras(faturas)} oQue="as faturas">
      <div className="flex flex-col gap-4" aria-busy={gravando}>
        <Indicadores
          itens={[
            {
              rotulo: 'A vencer',
              valor: formatarCentavos(totais.aVencer),
              apoio: textoDoRecebidoEmParte(faturas.data, hoje, 'emitida'),
            },
            {
              rotulo: 'Vencido',
              valor: formatarCentavos(totais.vencido),
              apoio: textoDoRecebidoEmParte(faturas.data, hoje, 'vencida'),
              tom: totais.vencido ? 'grave' : 'neutro',
            },
            { rotulo: 'Recebido', valor: formatarCentavos(totais.recebido), tom: 'ok' },
            {
              rotulo: 'Por faturar no período',
              valor: formatarCentavos(totais.naoFaturado),
              apoio: `${porCobrar} ${porCobrar === 1 ? 'noite' : 'noites'}`,
              tom: totais.naoFaturado ? 'atencao' : 'neutro',
            },
          ]}
        />
        {pode('editar') && (
          <div className="flex flex-wrap gap-2">
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setEmitindo(true)}>
              Emitir fatura
            </Botao>
            <Botao variante="secundario" icone={<Settings aria-hidden size={16} />} onClick={ajustar}>
              Dados de cobrança
            </Botao>
          </div>
        )}
        <DataTable
          noEndereco="faturas"
          columns={colunas}
          data={emOrdem}
          getRowId={({ id }) => id}
          emptyMessage="Nenhuma fatura de evento ainda."
        />
        {emitindo && (
          <JanelaDaFatura
            dados={dados}
            faturas={faturas.data}
            cobranca={cobranca}
            aoFechar={() => setEmitindo(false)}
          />
        )}
        {ajustando && <JanelaDaCobranca cobranca={cobranca} aoFechar={() => setAjustando(false)} />}
      </div>
    </AguardarLeitura>
  )
}
