/*
 * Records a payment, full or partial, of one bill, approving it first when it is waiting for
 * approval. The fields form one pagamento object, which each render tests against the rules to
 * show errors and notices before anything is sent. On confirming, darBaixa goes through a fixed
 * order: what blocks the payment, field errors, approval, and last the call that records it.
 * Amounts are in cents.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useMemo, useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { type Despesa, estaEmRemessa, nomeDaDespesa } from '@/data/lancamentos/despesa'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { decidirPagamento } from '../aprovar/decidir'
import { useAprovacaoDosPagamentos } from '../aprovar/useAprovacao'
import { SeletorDeConta } from '../contas/SeletorDeConta'
import { useContas } from '../contas/useContas'
import { AvisoBaixaEntreEmpresas } from '../entreEmpresas/AvisoBaixaEntreEmpresas'
import { useEntreEmpresas } from '../entreEmpresas/useEntreEmpresas'
import { veredictoDaBaixa } from '../entreEmpresas/veredictoDaBaixa'
import { registrarPagamento } from '../registrarPagamento'
import { saldoAPagar } from '../saldoDaDespesa'
import { despesaAcao } from './chamadas'
import type { PropsDaJanelaDaDespesa } from './janelas'
import { errosDoPagamento, recusaDaConta, textoDaEspera } from './recusaDaBaixa'

/** A aprovação acompanha-se ao vivo; o valor fica o que a pessoa viu ao abrir. */
function useAprovacaoAoVivo(despesa: Despesa) {
  // Until the live document arrives, the bill the window was opened with stands in for it.
  const viva = useDoc('despesas', despesa.id).data ?? despesa
  // useMemo keeps the same array while the bill is the same; a new one on each render would look
  // like changed input to the hook.
  const { regras, situacaoDe } = useAprovacaoDosPagamentos(useMemo(() => [viva], [viva]))
  return { aprovacao: situacaoDe(viva), alcadas: regras.politica }
}

/**
 * Resolves only when the approval is complete. If this was just the first of two levels, that
 * approval stays recorded but the function throws, so the payment is not sent.
 */
async function aprovarAntes(despesa: Despesa): Promise<void> {
  // The prefix tells the person that the approval failed, not the payment that would follow.
  const { primeiroNivel } = await decidirPagamento(despesa, 'aprovar').catch(erro => {
    throw new Error(`Não consegui aprovar: ${mensagemDeErro(erro)}`)
  })
  if (primeiroNivel)
    throw new Error('O 1º nível ficou aprovado; falta o 2º, de outra pessoa. A baixa não foi registrada.')
}

export function JanelaDaBaixa({ despesa, aoFechar }: PropsDaJanelaDaDespesa) {
  const notificar = useToast()
  const { ativas } = useContas()
  const { politica, nomeDaEmpresa } = useEntreEmpresas()
  const { aprovacao, alcadas } = useAprovacaoAoVivo(despesa)
  // Comes from the bill as opened, not the live one, and goes along as saldoVistoCentavos: the
  // balance the person was looking at.
  const saldo = saldoAPagar(despesa)
  // Created once per opened window, so a second try after a failure carries the same chave as the
  // first.
  const [chave] = useState(novoId)
  const [em, setEm] = useState(hoje)
  // Undefined means the amount was not touched, and it keeps following balance, charges and
  // discount.
  const [digitado, setDigitado] = useState<number>()
  const [encargosCentavos, setEncargos] = useState(0)
  const [descontoCentavos, setDesconto] = useState(0)
  // Undefined means no choice yet, which is different from having chosen 'Não informar'.
  const [escolhida, setEscolhida] = useState<string>()
  const [confirmou, setConfirmou] = useState(false)
  const [aprovo, setAprovo] = useState(false)

  // A balance of 10000 with 500 of charges and 200 of discount suggests 10300. A discount larger
  // than the rest suggests 0, not a negative. Once an amount is typed, charges and discount no
  // longer change it.
  const valorCentavos = digitado ?? Math.max(0, saldo + encargosCentavos - descontoCentavos)
  // With no choice made, a single active account is taken by itself; with two or more, none is.
  // After a choice only that id counts, so 'Não informar' is not overruled. A payment of 0 takes
  // no account, since no money leaves one.
  const conta = ativas.find(
    ({ id }) => valorCentavos > 0 && (escolhida === undefined ? ativas.length === 1 : id === escolhida),
  )
  const pagamento = {
    em,
    valorCentavos,
    encargosCentavos,
    descontoCentavos,
    contaBancariaId: conta?.id,
  }
  // Judged again on each render, so it follows the account and the confirmation. Its recusa
  // becomes the error of the account field.
  const veredicto = veredictoDaBaixa({
    titulo: despesa,
    tipo: 'pagar',
    conta,
    politica,
    confirmou,
    nomeDaEmpresa,
    por: '',
    agoraIso: agoraEmISO(),
  })
  // A trial of the payment, of which only the remaining balance is used; the recording itself goes
  // through despesaAcao.
  const falta = registrarPagamento(despesa, pagamento).saldoDepois
  // What was paid beyond the balance and the declared charges: 10300 paid on 10000 with no charges
  // leaves 300. The notice appears only up to the size of the balance itself.
  const sobra = valorCentavos - encargosCentavos - saldo

  // conta comes last, so the verdict between companies replaces whatever errosDoPagamento says
  // under that name.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    aprovo: aprovacao.naFila && !aprovo && 'Este valor está acima da alçada — marque a aprovação para seguir.',
    ...errosDoPagamento(despesa, pagamento, hoje(), alcadas),
    conta: veredicto.recusa,
  }))

  async function darBaixa() {
    // For someone who cannot approve, the waiting text comes first and the account is not even
    // examined.
    const impedimento =
      aprovacao.naFila && !aprovacao.possoAprovar ? textoDaEspera(aprovacao) : recusaDaConta(despesa, pagamento)
    // Thrown instead of shown under a field, and before the field errors, because filling in the
    // form would not solve it.
    if (impedimento) throw new Error(impedimento)
    // Leaves before any write, so a form with errors neither approves nor pays.
    if (cobrarErros()) return
    // Must finish before the payment is sent: a refusal or a missing second level throws here and
    // stops the rest.
    if (aprovacao.naFila) await aprovarAntes(despesa)
    const { quitou, saldoDepois, avisos } = await despesaAcao({
      acao: 'pagar',
      despesaId: despesa.id,
      chave,
      ...pagamento,
      entreEmpresas: confirmou,
      saldoVistoCentavos: saldo,
    })
    // The payment is already recorded at this point, so these are shown as notices and do not make
    // the action fail.
    for (const aviso of avisos) notificar(aviso, 'error')
    return quitou
      ? 'Baixa registrada.'
      : `Pagamento parcial registrado — ainda faltam ${formatarCentavos(saldoDepois)}.`
  }

  return (
    <JanelaDeAcao
      title="Dar baixa"
      subtitulo={`${nomeDaDespesa(despesa)} · em aberto: ${formatarCentavos(saldo)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Registrar o pagamento', oQueSeFazia: 'dar baixa', fazer: darBaixa }}
    >
      {estaEmRemessa(despesa) && (
        <Aviso>
          Esta conta está no arquivo {despesa.remessa?.arquivo}: o banco vai pagá-la. Não a pague também por fora.
        </Aviso>
      )}
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor pago" required hint="O que saiu da conta." error={erros.valorCentavos}>
          <CampoDinheiro valueCents={valorCentavos} aoMudar={setDigitado} />
        </CampoForm>
        <CampoForm label="Juros e multa" hint="Dentro do valor pago." error={erros.encargosCentavos}>
          <CampoDinheiro valueCents={encargosCentavos} aoMudar={setEncargos} />
        </CampoForm>
        <CampoForm label="Desconto" hint="O que o fornecedor não cobrou." error={erros.descontoCentavos}>
          <CampoDinheiro valueCents={descontoCentavos} aoMudar={setDesconto} />
        </CampoForm>
        <CampoForm label="Data do pagamento" required error={erros.em}>
          <CampoData value={em} max={hoje()} aoMudar={setEm} />
        </CampoForm>
        <CampoForm label="Conta que pagou" error={erros.conta}>
          <SeletorDeConta
            contas={ativas}
            vazio="Não informar"
            value={conta?.id ?? ''}
            aoMudar={id => {
              setEscolhida(id)
              // The confirmation was given for the previous account, so changing accounts asks for
              // it again.
              setConfirmou(false)
            }}
          />
        </CampoForm>
      </GradeDoFormulario>
      <AvisoBaixaEntreEmpresas
        tipo="pagar"
        veredicto={veredicto}
        nomeDaEmpresa={nomeDaEmpresa}
        confirmado={confirmou}
        aoConfirmar={setConfirmou}
      />
      {falta > 0 && <Aviso gravidade="info">Pagamento parcial: ficam faltando {formatarCentavos(falta)}.</Aviso>}
      {sobra > 0 && sobra <= saldo && (
        <Aviso>
          Os {formatarCentavos(sobra)} a mais do que se deve contam como juros e multa. Se a conta veio por outro valor,
          corrija-a antes de dar a baixa.
        </Aviso>
      )}
      {aprovacao.naFila && aprovacao.possoAprovar && (
        <GrupoForm label="Aprovação" required error={erros.aprovo}>
          <LinhaDeMarcar checked={aprovo} aoMudar={setAprovo} detalhe={aprovacao.motivo}>
            Aprovo este pagamento
          </LinhaDeMarcar>
        </GrupoForm>
      )}
    </JanelaDeAcao>
  )
}
