/*
 * Shows the window that records one payment against a joined charge and sends it to the server.
 * The day, account and amounts typed feed distribuirRecebimento on each render, and its plan
 * supplies both the preview and the refusal under the amount field. Balances come from the
 * invoices held since opening, while contracts are read live for the federal-body notice.
 * Submitting sends the payment itself, not the plan, together with the balance that was seen.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { useState } from 'react'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { veredictoDaBaixa } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import { JanelaDeAcaoDaFatura } from '../../receber/JanelaDeAcaoDaFatura'
import { O_RESTO_SEGUE } from '../../receber/receberFatura'
import { validarDiaDoRecebimento } from '../../receber/registrarRecebimento'
import { useEntradaDoDinheiro } from '../../receber/useEntradaDoDinheiro'
import {
  avisoDoOrgaoFederal,
  motivoDaRetencaoEm,
  saldoEmAbertoDaFatura,
  saldoSePagoEm,
} from '../../retencoes/retencoesNaBaixa'
import { distribuirRecebimento } from './distribuirRecebimento'
import { somaDosSaldos } from './juntar'
import type { CobrancaAgrupada, FaturasPorId } from './tipos'

interface Props {
  cobranca: CobrancaAgrupada
  faturas: FaturasPorId
  aoFechar: () => void
}

export function ReceberCobranca({ cobranca, faturas: aoVivo, aoFechar }: Props) {
  // As de quando abriu: se outra pessoa lançar o mesmo dinheiro nesse meio-tempo, o servidor percebe pelo saldo.
  const [faturas] = useState(aoVivo)
  const { campos, entrada, contaDaBaixa, hoje } = useEntradaDoDinheiro(cobranca)
  // Undefined means the user has not typed an amount, so the field follows the balance and the
  // charges; once a value is set it stays put.
  const [digitado, setDigitado] = useState<number>()
  const [encargosCentavos, setEncargos] = useState(0)
  const dela = [...faturas.values()]
  const contratoIds = [...new Set(dela.flatMap(({ contratoId }) => contratoId || []))].sort()
  // With no contract ids the query points at semColecao, so contratos is not queried with an empty
  // list. Deduplicating and sorting the ids keeps the list the same for the same contracts.
  const { data } = useCollection(contratoIds.length ? 'contratos' : semColecao, onde(CAMPO_ID, 'in', contratoIds))
  const contratos = mapaPorId(data)
  // What is owed depends on the payment day, so changing the date recalculates it and, while
  // nothing was typed, the suggested amount too.
  const devido = somaDe(dela, fatura => saldoSePagoEm(fatura, entrada.em))
  const previsto = somaDe(dela, fatura => saldoEmAbertoDaFatura(fatura, hoje))
  // The reason is shown only when the chosen day changes the total from what is expected as of
  // today.
  const daRetencao = devido !== previsto && motivoDaRetencaoEm(entrada.em)
  // One notice stands for the whole charge: the first one found among the open invoices. Until its
  // contract has loaded, an invoice is assessed with null.
  const doOrgaoFederal = dela
    .filter(faturaEmAberto)
    .map(fatura => avisoDoOrgaoFederal(fatura, contratos.get(fatura.contratoId ?? '') ?? null, entrada.em))
    .find(aviso => aviso)
  // With 1.300,00 owed and 50,00 of charges the suggestion is 1.350,00; the received amount
  // includes the charges.
  const recebimento = { ...entrada, encargosCentavos, valorCentavos: digitado ?? devido + encargosCentavos }
  // The plan leaves out entreEmpresas, but the request built in fazer keeps whatever entrada
  // brought.
  const plano = distribuirRecebimento(cobranca, faturas, { ...recebimento, entreEmpresas: undefined })

  // The refusal from the plan is also the error of the amount field, so a split that cannot be
  // made blocks submission through cobrarErros.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    valorCentavos: plano.recusa,
    em: validarDiaDoRecebimento(entrada.em, hoje),
    conta: veredictoDaBaixa({ ...contaDaBaixa, titulo: cobranca, tipo: 'receber' }).recusa,
  }))

  async function fazer() {
    if (cobrarErros()) return
    // The balance sent is the sum by the notes, not devido, because devido moves with the payment
    // day and would not tell whether the invoices themselves changed.
    const pedido = { ...recebimento, cobrancaId: cobranca.id, saldoVistoCentavos: somaDosSaldos(dela) }
    return (await acaoDaFatura({ acao: 'receber-cobranca', ...pedido })).texto
  }

  return (
    <JanelaDeAcaoDaFatura
      size="lg"
      title={`Receber a cobrança ${cobranca.numero}`}
      subtitulo={`Em aberto: ${formatarCentavos(devido)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Dar baixa', oQueSeFazia: 'a baixa da cobrança', fazer }}
    >
      {campos(erros)}
      {daRetencao && <Aviso gravidade="info">{daRetencao}</Aviso>}
      {doOrgaoFederal && <Aviso>{doOrgaoFederal}</Aviso>}
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor recebido" required hint="Com juros e multa." error={erros.valorCentavos}>
          <CampoDinheiro valueCents={recebimento.valorCentavos} aoMudar={setDigitado} />
        </CampoForm>
        <CampoForm label="Juros e multa">
          <CampoDinheiro valueCents={encargosCentavos} aoMudar={setEncargos} />
        </CampoForm>
      </GradeDoFormulario>
      {!erros.valorCentavos && (
        <Aviso gravidade={plano.recusa === null ? 'info' : 'impede'}>
          {plano.recusa ?? plano.explicacao.map(linha => <p key={linha}>{linha}</p>)}
          {plano.recusa === null && plano.faltaCentavos > 0 && <p>{O_RESTO_SEGUE}</p>}
        </Aviso>
      )}
    </JanelaDeAcaoDaFatura>
  )
}
