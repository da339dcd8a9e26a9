/*
 * Window for recording money received on an invoice. From the payment date it works out the
 * withholding that applies, the balance after discount and withheld taxes, and the expected amount
 * with interest and fine; the amount field follows that figure until the user types. The same
 * numbers feed the validation, the closing message and the request. A discount above the limit can
 * be sent for approval instead, which is a separate action with its own error set.
 */
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { calendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { recusaDoMotivoDoPedido } from '../aprovar/alcadaDoFaturamento'
import { pedirAprovacaoDoFaturamento } from '../aprovar/pedidos'
import { pedidoDeDesconto, recusaDoPedidoRepetido } from '../aprovar/pedidosDaFatura'
import { useCadastrosDaCobranca } from '../cobrar/useCadastrosDaCobranca'
import { acaoDaFatura } from '../fatura/acaoDaFatura'
import { saldoDaFatura } from '../fatura/dinheiroDaFatura'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { avisoDoOrgaoFederal, motivoDaRetencaoEm, saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import { CamposDoRetido } from './CamposDoRetido'
import { JanelaDeAcaoDaFatura, type PropsDaJanelaDaFatura } from './JanelaDeAcaoDaFatura'
import {
  descontoPedeAprovacao,
  encargosDoAtraso,
  errosDaBaixa,
  O_RESTO_SEGUE,
  saldoComOsAjustes,
} from './receberFatura'
import { fechaPelaNota, retencoesNoPagamentoDaFatura } from './registrarRecebimento'
import { retencoesPrevistasDaFatura, type ValoresRetidos } from './retencoesInformadas'
import { useEntradaDoDinheiro } from './useEntradaDoDinheiro'
import { useRetencoesDoContrato } from './useRetencoesDoContrato'

/**
 * The keys are also the names used in the ajustes state and in the error set, so one loop draws
 * the three fields, in this order.
 */
const AJUSTES = { jurosCentavos: 'Juros', multaCentavos: 'Multa', descontoCentavos: 'Desconto' } as const

export function JanelaDeReceber({ fatura, aoFechar }: PropsDaJanelaDaFatura) {
  const { alcada, pedidos, quem } = useControlesDoFaturamento()
  const { campos, entrada, contaDaBaixa, hoje } = useEntradaDoDinheiro(fatura)
  const { nomeDoCliente, clientePorId } = useCadastrosDaCobranca()
  const { cidade: municipio, uf } = clientePorId.get(fatura.clienteId)?.enderecoFiscal ?? {}
  // The calendar is that of the client's fiscal city, and it goes into the count of days late.
  // Without an address both city and state are undefined.
  const daCidade = calendarioDoPosto({ municipio, uf }, useParametrosDP().config)
  const { data: contrato } = useDoc('contratos', fatura.contratoId)
  const doContrato = useRetencoesDoContrato(fatura)
  // The discount starts from the one stored on the invoice, so an approved discount is already
  // filled in and counted. Interest and fine start at 0 and are added only by typing or by the
  // button that applies the suggestion.
  const [ajustes, setAjustes] = useState({
    jurosCentavos: 0,
    multaCentavos: 0,
    descontoCentavos: inteiroPositivo(fatura.descontoCentavos),
  })
  const [digitado, setDigitado] = useState<number>()
  const [retido, setRetido] = useState<ValoresRetidos>()
  const [motivo, setMotivo] = useState('')

  // Depends on the date in the entry, not on today, so changing the date can change the
  // withholding and with it the amount due.
  const pelaLei = retencoesNoPagamentoDaFatura(fatura, entrada.em)
  // A copy for calculation, with that day's withholding in place. The original fatura is still
  // needed for the balance reported to the server and for the check against the note.
  const noDia = pelaLei ? { ...fatura, retencoesNoPagamento: pelaLei } : fatura
  // Explains a balance that differs from the one the user saw before opening the window. The
  // reason given by the law's result comes first; otherwise a text appears only if the balance on
  // the payment day differs from today's.
  const daRetencao =
    pelaLei?.motivo ?? (saldoDaFatura(noDia) !== saldoEmAbertoDaFatura(fatura, hoje) && motivoDaRetencaoEm(entrada.em))
  const doOrgaoFederal = !retido && avisoDoOrgaoFederal(fatura, contrato, entrada.em)
  // What is owed on that day after the discount and, when the box is ticked, the values the client
  // says were withheld. Interest and fine are left out here.
  const devido = saldoComOsAjustes(noDia, ajustes.descontoCentavos, retido)
  const encargosCentavos = ajustes.jurosCentavos + ajustes.multaCentavos
  // With 100000 cents due, 500 of interest and 2000 of fine, the expected amount is 102500.
  const esperado = devido + encargosCentavos
  // An untouched amount follows the expected one as the adjustments change. A typed 0 is kept,
  // since ?? replaces only undefined, and is left for the validation to judge.
  const baixa = { ...entrada, ...ajustes, retido, valorCentavos: digitado ?? esperado }
  const { descontoCentavos } = ajustes
  const comDesconto = { ...fatura, descontoCentavos }
  // Tests whether the amount settles the invoice under the note's own withholding, even if the
  // payment date calls for another. Values informed by the user rule this out.
  const pelaNota = !retido && fechaPelaNota(comDesconto, { ...baixa, encargosCentavos })
  // Positive means still owed, negative means too much, 0 means settled. Against 102500 expected,
  // receiving 100000 leaves 2500 missing and receiving 103000 gives -500. When the note's
  // withholding applies, the comparison uses its balance plus the charges instead.
  const falta = (pelaNota ? saldoDaFatura(comDesconto) + encargosCentavos : esperado) - baixa.valorCentavos
  // Suggested charges only; they enter the adjustments when the button is pressed. They are
  // computed on devido, which excludes charges, so applying them does not raise the next
  // suggestion.
  const {
    cobradosEm,
    dias: atraso,
    jurosCentavos,
    multaCentavos,
  } = encargosDoAtraso(fatura, devido, entrada.em, daCidade)
  const pedeAprovacao = descontoPedeAprovacao(fatura, ajustes.descontoCentavos, alcada)

  // Two error sets, because the reason matters only to the approval request: a missing reason must
  // not block a receipt, and errors in the receipt must not block the request.
  const daBaixa = useErrosDoFormulario(() => errosDaBaixa(fatura, baixa, { ...contaDaBaixa, hoje, alcada, doContrato }))
  const doPedido = useErrosDoFormulario(() => ({ motivo: recusaDoMotivoDoPedido(motivo) }))
  const { erros } = daBaixa

  async function receber() {
    if (daBaixa.cobrarErros()) return
    // saldoVistoCentavos is the balance of the invoice as loaded, without the day's withholding or
    // the adjustments typed here. It tells the server which balance the user was working from.
    const pedido = { ...baixa, faturaId: fatura.id, saldoVistoCentavos: saldoDaFatura(fatura) }
    return (await acaoDaFatura({ acao: 'receber', ...pedido })).texto
  }

  // Records no receipt: it sends a request for the discount alone, and the amount typed is not
  // part of it.
  async function pedirDesconto() {
    if (doPedido.cobrarErros()) return
    const pedido = pedidoDeDesconto(fatura, ajustes.descontoCentavos, motivo)
    const repetido = recusaDoPedidoRepetido(pedido, pedidos)
    // Thrown rather than returned, because a returned text stands for success. It must come before
    // the request is sent, or the duplicate would already exist.
    if (repetido) throw new Error(repetido)
    await pedirAprovacaoDoFaturamento(pedido, quem)
    return 'Pedido do desconto enviado. Aprovado, o desconto fica gravado e a baixa segue pelo "Receber" de sempre.'
  }

  // Ticking the withheld taxes box copies the values predicted for the payment day as a starting
  // point; unticking discards what was typed and goes back to the calculated withholding. The last
  // notice reads the sign of falta, so exactly one of its three messages appears.
  return (
    <JanelaDeAcaoDaFatura
      size="lg"
      title={`Receber a fatura ${fatura.numero ?? ''}`}
      subtitulo={`${nomeDoCliente(fatura.clienteId)} · em aberto: ${formatarCentavos(saldoDaFatura(noDia))}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Dar baixa', oQueSeFazia: 'a baixa', fazer: receber }}
      outro={pedeAprovacao && { rotulo: 'Pedir aprovação', oQueSeFazia: 'o pedido de aprovação', fazer: pedirDesconto }}
    >
      {campos(erros)}
      {daRetencao && <Aviso gravidade="info">{daRetencao}</Aviso>}
      {doOrgaoFederal && <Aviso>{doOrgaoFederal}</Aviso>}
      <GradeDoFormulario minimo="8rem">
        <CampoForm label="Valor recebido" required hint="Com juros e multa." error={erros.valorCentavos}>
          <CampoDinheiro valueCents={baixa.valorCentavos} aoMudar={setDigitado} />
        </CampoForm>
        {(Object.keys(AJUSTES) as (keyof typeof AJUSTES)[]).map(campo => (
          <CampoForm key={campo} label={AJUSTES[campo]} error={campo !== 'multaCentavos' && erros[campo]}>
            <CampoDinheiro valueCents={ajustes[campo]} aoMudar={valor => setAjustes({ ...ajustes, [campo]: valor })} />
          </CampoForm>
        ))}
      </GradeDoFormulario>
      {atraso > 0 && (
        <div className="flex flex-wrap items-center gap-2">
          {cobradosEm
            ? `Multa e juros já se cobraram em ${diaBr(cobradosEm)}: ${atraso} dia(s) de juros de 1% ao mês, desde então, dão`
            : `${atraso} dia(s) de atraso: multa de 2% e juros de 1% ao mês dão`}{' '}
          {formatarCentavos(jurosCentavos + multaCentavos)}.
          <Botao variante="secundario" onClick={() => setAjustes({ ...ajustes, jurosCentavos, multaCentavos })}>
            Usar esses valores
          </Botao>
        </div>
      )}
      <LinhaDeMarcar
        checked={!!retido}
        detalhe="Quando ele reteve valores diferentes dos que a nota previa."
        aoMudar={marcado => setRetido(marcado ? retencoesPrevistasDaFatura(noDia, doContrato).valores : undefined)}
      >
        Impostos retidos pelo cliente
      </LinhaDeMarcar>
      {retido && (
        <GrupoForm label="Quanto ele reteve" error={erros.retido}>
          <CamposDoRetido valores={retido} mudar={setRetido} />
        </GrupoForm>
      )}
      {pedeAprovacao && (
        <CampoForm
          label="Motivo do desconto"
          required
          error={doPedido.erros.motivo}
          hint="Este desconto passa da alçada: outra pessoa precisa aprovar."
        >
          <CampoTexto value={motivo} maxLength={500} aoMudar={setMotivo} />
        </CampoForm>
      )}
      <Aviso gravidade={falta ? 'atencao' : 'certo'}>
        {falta > 0 && `Recebimento parcial: ficam faltando ${formatarCentavos(falta)}. ${O_RESTO_SEGUE}`}
        {falta < 0 &&
          `O valor passa em ${formatarCentavos(-falta)} do que é devido. Se for juros ou multa, lance no campo próprio.`}
        {!falta && (pelaNota ? 'Este valor quita a fatura, com a retenção da nota.' : 'Este valor quita a fatura.')}
      </Aviso>
    </JanelaDeAcaoDaFatura>
  )
}
