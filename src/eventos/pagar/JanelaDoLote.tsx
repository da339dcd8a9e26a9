/*
 * Turns the marked diárias into the Pix file to be uploaded to the bank. On opening it fixes the
 * batch and a request key, and asks preverRecibo for the INSS forecast, from which the payments,
 * the total and the warnings are derived. On confirmation, fazer checks the form and the forecast,
 * then asks about changed Pix keys and cancelled files. Only after those answers does it request
 * the remessa, download it and hand the leftover ids to aoGerar. A refusal before the request
 * stops it there.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { ContaEDataDaRemessa, useContaDaRemessa } from '@/financeiro/remessa/ContaEDataDaRemessa'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { conferirPagamentosDaRemessa } from '@/financeiro/remessa/pagamentos'
import { erroDaDataDaRemessa } from '@/financeiro/remessa/recusaDaRemessa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { trocasPorConferir } from '../alinhar/pixTrocado'
import type { PeriodoDosEventos } from '../noite/periodo'
import type { DiariaNoRecibo } from '../recibo/inss'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { confirmarChavesTrocadas } from './avisoDePixTrocado'
import { avisosDoRecibo } from './avisosDoRecibo'
import { gerarRemessaDeDiarias, preverRecibo } from './chamadas'
import { DIARIAS_POR_ARQUIVO, fraseDosSemValor, pagamentosDasDiarias } from './elegibilidade'
import type { LinhaDaFila } from './filaDasDiarias'
import { CONFIRA_O_BANCO, perguntarDosCancelados } from './perguntarDosCancelados'

const SEM_CONTA = 'Cadastre a conta que paga no botão “Contas bancárias”, aqui em cima.'

interface Props {
  linhas: readonly LinhaDaFila[]
  periodo: PeriodoDosEventos
  /** Com as que ficam para o arquivo seguinte. */
  aoGerar: (doProximo: readonly string[]) => void
  aoFechar: () => void
}

/**
 * Builds the small line under each name. A discount of 1100 with 8900 net gives "INSS − R$ 11,00 ·
 * vai R$ 89,00"; the reason for not discounting appears in between when there is one. Without a
 * forecast for the row, only the house is shown.
 */
function apoioDoPagamento({ localNome }: PresencaDeEvento, recibo: DiariaNoRecibo | undefined): string {
  if (!recibo) return localNome
  const { descontoCentavos, liquidoCentavos, semDescontoPorque } = recibo
  const desconto = descontoCentavos ? `INSS − ${formatarCentavos(descontoCentavos)}` : 'sem desconto'
  return [desconto, semDescontoPorque, `vai ${formatarCentavos(liquidoCentavos)}`].filter(Boolean).join(' · ')
}

/** As marcadas quando a janela se abriu: geradas, elas saem da fila, e o mesmo pedido ainda traz o arquivo delas. */
export function JanelaDoLote({ linhas, periodo, aoGerar, aoFechar }: Props) {
  // Created once per opening. Trying again in the same window repeats the same key, which is what
  // lets the request be recognised as the same; a key made on every render would lose that.
  const [chave] = useState(novoId)
  // A snapshot, because linhas shrinks under the open window once aoGerar changes the marks and
  // the paid rows leave the queue.
  const [marcadas] = useState(() => linhas.slice(0, DIARIAS_POR_ARQUIVO))
  // Cut at the same index as the batch, so no row is lost or repeated between this file and the
  // next.
  const [doProximo] = useState(() => linhas.slice(DIARIAS_POR_ARQUIVO).map(({ id }) => id))
  const pagadora = useContaDaRemessa()
  const { conta } = pagadora
  const [dataPagamento, setDataPagamento] = useState(hoje)
  const presencaIds = useMemo(() => marcadas.map(({ id }) => id), [marcadas])
  // Read under the window's own key, so a new opening asks for a new forecast.
  const { atual: previsto } = useLeitura(chave, () => preverRecibo(presencaIds))
  const recibo = previsto?.valor
  const pagamentos = useMemo(
    () =>
      pagamentosDasDiarias(
        marcadas.map(linha => {
          const { id, presenca } = linha
          // The net value replaces the diária before the payments are put together. Rows the
          // forecast does not mention keep their full value, while a net value of 0 is kept, since
          // ?? only replaces null and undefined.
          const diariaCentavos = recibo?.porPresenca[id]?.liquidoCentavos ?? presenca.diariaCentavos
          return { ...linha, presenca: { ...presenca, diariaCentavos } }
        }),
      ),
    [marcadas, recibo],
  )
  // Adds up the payments after the discount. It is the figure on screen and also goes in the
  // request as totalVistoCentavos.
  const total = pagamentos.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0)
  const semValor = fraseDosSemValor(marcadas.map(({ presenca }) => presenca))
  const nomes = useMemo(() => new Map(marcadas.map(({ id, presenca }) => [id, presenca.prestadorNome])), [marcadas])
  const pendentes = marcadas.filter(({ id }) => recibo?.bloqueadas[id])
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    conta: !conta && SEM_CONTA,
    dataPagamento: erroDaDataDaRemessa(dataPagamento, hoje()),
  }))

  async function fazer() {
    // Repeats in code what the button's wait covers on screen, and assures the lines below of an
    // account and a forecast.
    if (cobrarErros() || !conta || !previsto) return
    // A failed forecast also fills previsto, so the check above lets it through. Without this stop
    // the file would be requested with no INSS calculation behind it.
    if (previsto.erro) throw recusa('Não consegui calcular o INSS do recibo. Feche e abra esta janela de novo.')
    if (!(await confirmarChavesTrocadas(marcadas, 'lote', 'Gerar o arquivo assim mesmo')))
      throw recusa('Confira as chaves e gere de novo.')
    const arquivosNaoPagos = await perguntarDosCancelados(marcadas.map(({ presenca }) => presenca))
    // An empty list is truthy and goes on, as there was nothing to declare; only a missing answer
    // stops here.
    if (!arquivosNaoPagos) throw recusa(CONFIRA_O_BANCO)
    // Sorted so that the first and last days can stand in for an open period: with de empty and
    // diárias on 2026-11-14 and 2026-12-01, the request starts on 2026-11-14. This needs at least
    // one row, which DiariasAPagar ensures by disabling its button when none is chosen.
    const dias = marcadas.map(({ presenca }) => presenca.data).sort()
    const resposta = await gerarRemessaDeDiarias({
      acao: 'gerar',
      chave,
      presencaIds,
      contaQuePaga: chaveDaContaQuePaga(conta),
      dataPagamento,
      totalVistoCentavos: total,
      arquivosNaoPagos,
      chavesConferidas: marcadas.flatMap(({ prestador }) => trocasPorConferir(prestador)),
      de: periodo.de || dias[0]!,
      ate: periodo.ate || dias.at(-1)!,
    })
    // An answer that carries no file ends here, with no download and the marks left as they were.
    if (!('arquivo' in resposta)) return
    const { conteudo, nomeArquivo, totalRegistros, totalCentavos, vinculos } = resposta.arquivo
    baixarArquivoDeTexto(conteudo, nomeArquivo)
    // Replaces the marks with the rows that did not fit, or clears them when all did.
    aoGerar(doProximo)
    // Each entry of vinculos lists the ids covered by one Pix, so lists of two ids and of one id
    // count as 1 joined payment.
    const juntos = Object.values(vinculos).filter(ids => ids.length > 1).length
    return `Arquivo gerado: ${totalRegistros} Pix · ${formatarCentavos(totalCentavos)}${
      juntos
        ? ` — ${juntos} pessoa(s) com mais de uma diária saíram em UM Pix só (evita o banco barrar por duplicidade).`
        : '. Suba no internet banking.'
    }`
  }

  // The list below shows each diária at its full value, with discount and net in the line under
  // the name, while the block's title adds up the net payments; the two differ whenever INSS is
  // withheld.
  return (
    <JanelaDeAcao
      size="lg"
      title="Arquivo Pix das diárias"
      subtitulo="Uma remessa CNAB 240, para subir no internet banking."
      aoFechar={aoFechar}
      principal={{
        rotulo: 'Gerar o arquivo',
        oQueSeFazia: 'gerar o arquivo',
        // Antes de se lerem, as contas que pagam pareceriam por cadastrar.
        espera: !previsto || pagadora.leitura.carregando,
        fazer,
      }}
    >
      <ContaEDataDaRemessa pagadora={pagadora} data={dataPagamento} aoMudarData={setDataPagamento} erros={erros} />
      {previsto?.erro && <Aviso gravidade="impede">{mensagemDeErro(previsto.erro, 'calcular o recibo')}</Aviso>}
      {doProximo.length > 0 && (
        <Aviso>
          Um arquivo leva até {DIARIAS_POR_ARQUIVO.toLocaleString('pt-BR')} diárias: as outras continuam marcadas para o
          próximo.
        </Aviso>
      )}
      {pendentes.length > 0 && (
        <Aviso gravidade="impede">
          {pendentes.length} diária(s) com o recibo pendente não podem ir ao banco:{' '}
          {pendentes
            .slice(0, 3)
            .map(({ id, presenca }) => `${presenca.prestadorNome} (${recibo?.bloqueadas[id]})`)
            .join('; ')}
        </Aviso>
      )}
      {avisosDoRecibo(recibo?.pessoas ?? [], nomes).map(texto => (
        <Aviso key={texto}>{texto}</Aviso>
      ))}
      {semValor && <Aviso gravidade="impede">{semValor}</Aviso>}
      {conferirPagamentosDaRemessa(pagamentos.filter(({ valorCentavos }) => valorCentavos)).map(({ nome, motivo }) => (
        <Aviso key={nome} gravidade="impede">{`${nome}: ${motivo}`}</Aviso>
      ))}
      <BlocoDaJanela
        titulo={`${pagamentos.length} Pix · ${formatarCentavos(total)}`}
        apoio={`${marcadas.length} diária(s): quem tem mais de uma na mesma chave recebe um Pix só.`}
      >
        {!previsto ? (
          <Esqueleto linhas={4} />
        ) : (
          <ul className="max-h-80 divide-y divide-slate-200 overflow-y-auto">
            {marcadas.map(({ id, presenca }) => (
              <li key={id} className="flex gap-3 py-2">
                <div className="min-w-0 flex-1">
                  <p className="font-medium text-slate-900">{presenca.prestadorNome}</p>
                  <p className="text-xs text-slate-600">{apoioDoPagamento(presenca, recibo?.porPresenca[id])}</p>
                </div>
                <span className="tabular-nums">{formatarCentavos(presenca.diariaCentavos ?? 0)}</span>
              </li>
            ))}
          </ul>
        )}
      </BlocoDaJanela>
    </JanelaDeAcao>
  )
}
