/*
 * Shows what one event owes for its diárias and gives two ways out: a bank file generated on the
 * server, or a spreadsheet for paying by hand. The lists, the total and the warnings are derived
 * on each render from the live data, so a correction or a cancellation shows up with the window
 * open. Generating and correcting are for those who can edit; the downloads are there for those
 * who just consult too. Before either new file comes out, recently changed PIX keys are confirmed
 * first, and then the cancelled files these diárias had gone in.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { Download, PencilLine } from 'lucide-react'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { BOM_UTF8 } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { ContaEDataDaRemessa, useContaDaRemessa } from '@/financeiro/remessa/ContaEDataDaRemessa'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { conferirPagamentosDaRemessa } from '@/financeiro/remessa/pagamentos'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { nomeDoEvento } from '../agenda/alertas'
import type { PropsDoGesto } from '../agenda/gestos'
import { pixTrocadoHaPouco, trocasPorConferir } from '../alinhar/pixTrocado'
import { ExplicacaoSemValores } from '../montar/ExplicacaoSemValores'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { foiAoBanco, oQueConferir } from '../pagamentoDaPresenca'
import { BLOQUEIO_DA_REMESSA_PELO_RECIBO } from '../recibo/chaveDoRecibo'
import { useReciboDoPrestador } from '../recibo/useReciboDoPrestador'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { confirmarChavesTrocadas } from './avisoDePixTrocado'
import { preverRecibo } from './chamadas'
import {
  DIARIAS_POR_ARQUIVO,
  type ElegibilidadeDePagamento,
  elegibilidadeDoPagamento,
  fraseDosSemValor,
  pagamentosDasDiarias,
  semValor,
} from './elegibilidade'
import { JanelaDaCorrecao } from './JanelaDaCorrecao'
import { montarListaDePagamento, nomeDaListaDePagamento } from './listaDePagamento'
import { CONFIRA_O_BANCO, perguntarDosCancelados } from './perguntarDosCancelados'
import { segundaViaDaRemessaDoEvento } from './segundaVia'

/**
 * The import sits inside a type, so it gives the call its argument and result types without
 * bringing server code into the page.
 */
const gerarRemessaDoEvento = noServidor<typeof import('./servidor/gerarRemessaDoEvento.funcao')>('gerarRemessaDoEvento')

const CANCELADO = 'O evento foi cancelado: não há o que pagar.'

/**
 * The permission is decided outside Pagamento so that, for someone who can't see values, none of
 * its hooks and readings even start.
 */
export function JanelaDoPagamento(props: PropsDoGesto) {
  return usePodeVerValores() ? (
    <Pagamento {...props} />
  ) : (
    <ExplicacaoSemValores acao="remessa" aoFechar={props.aoFechar} />
  )
}

/**
 * The lists narrow step by step: itens has every presence assessed, prontas those with no reason
 * to stay out, elegiveis those that fit in one file. The remittance works on elegiveis and the
 * spreadsheet on itens; swapping them changes who gets paid.
 */
function Pagamento({ evento, dados, aoFechar }: PropsDoGesto) {
  const { ator } = useAuth()
  const paga = !!ator && atorPode(ator, 'editar')
  const pagadora = useContaDaRemessa()
  const { conta } = pagadora
  const { ligado: comRecibo, espera } = useReciboDoPrestador()
  // Joins the night, the paying account and the receipt setting into one reading state. While one
  // is missing, the main button waits, because the receipt setting decides whether a remittance
  // may be generated here at all.
  const leitura = estadoDasLeituras(dados.leitura, pagadora.leitura, espera)
  // Created once per opening of the window, so trying again after a failure sends the server the
  // same key instead of a new one.
  const [chave] = useState(novoId)
  const [dataPagamento, setDataPagamento] = useState(hoje)
  const [corrigindo, setCorrigindo] = useState<PresencaDeEvento | null>(null)
  const { gravar } = useGravacao()
  const prestadores = useMemo(() => mapaPorId(dados.prestadores), [dados.prestadores])
  const itens = elegibilidadeDoPagamento(dados.presencasIdx.get(evento.id) ?? [], prestadores)
  const prontas = itens.filter(({ motivo }) => !motivo)
  // What goes past the limit is not lost: it stays in prontas, and the window says it goes in the
  // next file.
  const elegiveis = prontas.slice(0, DIARIAS_POR_ARQUIVO)
  const pagamentos = pagamentosDasDiarias(elegiveis)
  // The same sum appears in the block's title and goes to the server as totalVistoCentavos, so
  // what is sent is what the person saw.
  const total = pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  // Looks just at the diárias of this file; one without value beyond the limit does not raise the
  // warning yet.
  const faltaOValor = fraseDosSemValor(elegiveis.map(({ presenca }) => presenca))
  // Payments of zero skip this check, since a missing value already has its own sentence in
  // faltaOValor.
  const problemas = conferirPagamentosDaRemessa(pagamentos.filter(({ valorCentavos }) => valorCentavos))
  const geradas = dados.remessas.filter(r => r.eventoId === evento.id && r.status === 'gerada')

  // The order matters: refusals that need no answer come first, then the questions to the person,
  // and the server is called last. Each way of stopping throws before the call, so giving up
  // midway leaves nothing generated.
  async function gerar() {
    recusarSe(comRecibo && BLOQUEIO_DA_REMESSA_PELO_RECIBO)
    recusarSe(!itens.length && 'Ninguém elegível para pagamento neste evento.')
    if (!conta) throw recusa('Escolha a conta bancária.')
    if (!(await confirmarChavesTrocadas(elegiveis, 'noite', 'Gerar a remessa assim mesmo')))
      throw recusa('Confira as chaves e gere de novo.')
    // A falsy answer means the person did not confirm that the bank left those files unpaid.
    // Otherwise the result goes along in the call as arquivosNaoPagos.
    const arquivosNaoPagos = await perguntarDosCancelados(elegiveis.map(({ presenca }) => presenca))
    if (!arquivosNaoPagos) throw recusa(CONFIRA_O_BANCO)
    // With nobody eligible, the ids of all the items go instead, so the list sent is not empty: no
    // items at all was already refused above. The changed keys sent as chavesConferidas come from
    // the same elegiveis the person was asked about.
    const { conteudo, nomeArquivo, totalRegistros, totalCentavos } = await gerarRemessaDoEvento({
      chave,
      presencaIds: (elegiveis.length ? elegiveis : itens).map(({ presenca }) => presenca.id),
      contaQuePaga: chaveDaContaQuePaga(conta),
      dataPagamento,
      totalVistoCentavos: total,
      arquivosNaoPagos,
      chavesConferidas: elegiveis.flatMap(({ prestador }) => trocasPorConferir(prestador)),
    })
    baixarArquivoDeTexto(conteudo, nomeArquivo)
    return `Remessa gerada: ${totalRegistros} pagamento(s) · ${formatarCentavos(totalCentavos)}. Suba no internet banking.`
  }

  // Covers all the items, including those left out of the remittance and those past the file
  // limit. Saying no to a question returns null and ends without a file, where gerar would throw.
  const baixarLista = () =>
    gravar(async () => {
      // Tested at the click because the event may be cancelled while the window is open, and the
      // button stays on screen with the notice.
      recusarSe(evento.status === 'Cancelado' && CANCELADO)
      if (!itens.length) throw recusa('Nenhuma presença registrada neste evento.')
      if (!(await confirmarChavesTrocadas(itens, 'noite', 'Baixar a lista assim mesmo'))) return null
      // Quem paga por ela fá-lo à mão, fora daqui.
      if (!(await perguntarDosCancelados(itens.map(({ presenca }) => presenca)))) return null
      // Diárias that already went to the bank stay in the list but out of the receipt preview.
      // With three items and one of them already sent, two ids are asked for.
      const porPagar = itens.flatMap(({ presenca }) => (foiAoBanco(presenca) ? [] : presenca.id))
      // With the receipt off, or nothing left to pay, the server is not called and the list is
      // built with null. If the preview fails, the error comes before the download, so no list
      // goes out with the full values in place of the net ones.
      const recibo = comRecibo && porPagar.length ? await preverRecibo(porPagar) : null
      // The byte order mark in front makes spreadsheet programs such as Excel read the accents as
      // UTF-8.
      baixarArquivoDeTexto(BOM_UTF8 + montarListaDePagamento(itens, recibo), nomeDaListaDePagamento(evento), 'text/csv')
      // A missing PIX key does not hold the download back; the count goes in the message so that
      // the person notices the gap.
      const semPix = itens.filter(({ pix }) => !pix).length
      const baixada = semPix
        ? `Lista baixada — ATENÇÃO: ${semPix} pessoa(s) sem chave PIX no cadastro.`
        : 'Lista de pagamento baixada.'
      return recibo ? `${baixada} Os valores já vêm sem o INSS.` : baixada
    }, 'baixar a lista')
  // Fetches the file of an existing remittance by its id. Nothing chosen in the window, such as
  // the account or the date, enters into it, and no new remittance is asked for.
  const baixarDeNovo = (remessaId: string) =>
    gravar(async () => {
      const { conteudo, nomeArquivo } = await segundaViaDaRemessaDoEvento({ remessaId })
      baixarArquivoDeTexto(conteudo, nomeArquivo)
      return `Arquivo ${nomeArquivo} baixado de novo. Só o suba se ele ainda não foi ao banco.`
    }, 'baixar o arquivo')

  // Built once because it has two possible places: inside the account and date block for those who
  // edit, or alone for those who consult.
  const arquivos = (
    <>
      <Botao variante="escritorio" icone={<Download aria-hidden size={14} />} onClick={() => void baixarLista()}>
        Baixar a lista em planilha
      </Botao>
      {geradas.map(({ id, arquivo }) => (
        <Botao key={id} variante="escritorio" onClick={() => void baixarDeNovo(id)}>
          Baixar {arquivo} de novo
        </Botao>
      ))}
    </>
  )

  // Without edit permission, principal is false and the window gets no generate button. The sort
  // counts a missing value as 1 and the rest as 0, descending: 150, 0, 120 becomes 0, 150, 120.
  // toSorted works on a copy, so elegiveis keeps the order in which it is sent. The list of those
  // left out never receives corrigir.
  return (
    <JanelaDeAcao
      size="lg"
      title="Pagar as diárias"
      subtitulo={nomeDoEvento(evento)}
      aoFechar={aoFechar}
      principal={
        paga && {
          rotulo: 'Gerar a remessa',
          oQueSeFazia: 'gerar a remessa',
          // Ninguém manda ao banco o que ainda não viu.
          espera: !!oQueFaltaLer(leitura),
          fazer: gerar,
        }
      }
    >
      <AguardarLeitura leitura={leitura} oQue="as diárias">
        {evento.status === 'Cancelado' && <Aviso gravidade="impede">{CANCELADO}</Aviso>}
        {comRecibo && <Aviso>{BLOQUEIO_DA_REMESSA_PELO_RECIBO}</Aviso>}
        {paga && !conta && <Aviso>Cadastre a conta de onde sai o dinheiro no botão “Contas bancárias”.</Aviso>}
        {paga ? (
          <ContaEDataDaRemessa pagadora={pagadora} data={dataPagamento} aoMudarData={setDataPagamento}>
            {arquivos}
          </ContaEDataDaRemessa>
        ) : (
          <div className="flex flex-wrap gap-2">{arquivos}</div>
        )}
        {prontas.length > elegiveis.length && (
          <Aviso>
            Um arquivo leva até {DIARIAS_POR_ARQUIVO.toLocaleString('pt-BR')} diárias: as outras vão no próximo.
          </Aviso>
        )}
        {faltaOValor && <Aviso gravidade="impede">{faltaOValor}</Aviso>}
        {problemas.map(({ nome, motivo }) => (
          <Aviso key={nome} gravidade="impede">{`${nome}: ${motivo}`}</Aviso>
        ))}
        <BlocoDaJanela titulo={`Entram na remessa: ${elegiveis.length} diária(s) · ${dinheiro(total)}`}>
          {/* Uma por preencher segura a noite inteira: não se procura entre as outras. */}
          <Diarias
            itens={elegiveis.toSorted((a, b) => Number(semValor(b.presenca)) - Number(semValor(a.presenca)))}
            corrigir={paga ? setCorrigindo : undefined}
          />
        </BlocoDaJanela>
        {itens.length > prontas.length && (
          <BlocoDaJanela titulo={`Ficam de fora: ${itens.length - prontas.length}`}>
            <Diarias itens={itens.filter(({ motivo }) => motivo)} />
          </BlocoDaJanela>
        )}
      </AguardarLeitura>
      {corrigindo && <JanelaDaCorrecao presenca={corrigindo} aoFechar={() => setCorrigindo(null)} />}
    </JanelaDeAcao>
  )
}

/**
 * Leaving corrigir out takes the pencil off every row.
 */
interface PropsDasDiarias {
  itens: readonly ElegibilidadeDePagamento[]
  corrigir?: (presenca: PresencaDeEvento) => void
}

/**
 * A reason for staying out replaces the whole detail line; without one, the line joins the role,
 * the recent key change and what is left to check, dropping the empty parts. The pencil needs both
 * corrigir and a missing value, so a filled diária can't be changed from here.
 */
const Diarias = ({ itens, corrigir }: PropsDasDiarias) => (
  <ul className="divide-y divide-slate-200">
    {itens.map(({ presenca, prestador, motivo }) => (
      <li key={presenca.id} className="flex gap-3 py-2">
        <div className="min-w-0 flex-1">
          <p className="font-medium text-slate-900">{presenca.prestadorNome}</p>
          <p className="text-xs text-slate-600">
            {motivo ||
              [presenca.funcao, pixTrocadoHaPouco(prestador) && 'trocou a chave há pouco', ...oQueConferir(presenca)]
                .filter(Boolean)
                .join(' · ')}
          </p>
        </div>
        {corrigir && semValor(presenca) && (
          <BotaoIcone
            title={`Corrigir o valor desta diária (${primeiroNome(presenca.prestadorNome)})`}
            onClick={() => corrigir(presenca)}
          >
            <PencilLine aria-hidden size={16} />
          </BotaoIcone>
        )}
        <span className="tabular-nums">{dinheiro(presenca.diariaCentavos)}</span>
      </li>
    ))}
  </ul>
)
