/*
 * Opens the window where a credit note is launched against an invoice, or where its approval is
 * requested. useNovaNota holds the draft, its validation and both ways of saving; the window only
 * draws them and lists the notes already there. The amount typed decides the way: above the limit
 * the note becomes a request, otherwise it goes straight to the server. The month chosen for the
 * note is checked against the billing lock on each render, and a lock disables the main button.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ReceiptText } from 'lucide-react'
import { useState } from 'react'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { faturaCancelada } from '@/data/empresa/faturas'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { abatimentoPedeAprovacao } from '../aprovar/abatimentoPedeAprovacao'
import { pedirAprovacaoDoFaturamento } from '../aprovar/pedidos'
import { pedidoDeNotaDeCredito, recusaDoPedidoRepetido } from '../aprovar/pedidosDaFatura'
import { podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { useTravas } from '../fechamento/useTravas'
import { oQueAMedicaoDescontou } from '../medir/linhasDaMedicao'
import { saldoNoDiaPrevisto } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import { acaoDaFatura } from './acaoDaFatura'
import { creditoDaFatura } from './dinheiroDaFatura'
import { competenciaDaFatura } from './faturaNoTempo'
import { NotasDeCreditoLancadas } from './NotasDeCreditoLancadas'
import {
  type DadosDaNotaDeCredito,
  errosDaNotaDeCredito,
  MOTIVOS_DA_NOTA_DE_CREDITO,
  rotuloDoMotivoDaNota,
} from './notaDeCredito'

/**
 * A ring and another tooltip mark an invoice that already has credit, so the amount abated is seen
 * without opening the window.
 */
export function BotaoDaNotaDeCredito({ fatura, aoAbrir }: { fatura: Fatura; aoAbrir: (fatura: Fatura) => void }) {
  const credito = creditoDaFatura(fatura)
  return (
    <Botao
      variante="secundario"
      icone={<ReceiptText aria-hidden size={16} />}
      className={credito > 0 ? 'ring-2 ring-amber-300' : undefined}
      title={
        credito > 0
          ? `Já abatido: ${formatarCentavos(credito)}. Abrir as notas de crédito desta fatura.`
          : 'Nota de crédito: abater um valor SEM mexer no valor original da fatura (glosa, desconto concedido)'
      }
      onClick={() => aoAbrir(fatura)}
    >
      Nota de crédito
    </Botao>
  )
}

/**
 * State and rules of a note being written. `aoFechar` is called only after a successful save.
 */
function useNovaNota(fatura: Fatura, aoFechar: () => void) {
  const travas = useTravas()
  const { alcadaBruta, quem, pedidos } = useControlesDoFaturamento()
  // novoId runs once, on the first render, so a second try after a failure sends the same key as
  // the first. Generating it inside the save would make each try look like a new note.
  const [chave] = useState(novoId)
  // Starts in the current month: a day such as 2025-03-18 is cut to 2025-03.
  const [nota, setNota] = useState({
    valorCentavos: 0,
    motivo: 'glosa',
    descricao: '',
    competencia: hoje().slice(0, 7),
  })
  // Text of the last failed save, shown in the window instead of a passing notice.
  const [falha, setFalha] = useState('')
  const { gravar, gravando } = useGravacao({ frase: mensagemDeErroDaFatura, mostrarErro: setFalha })
  // Recomputed as the amount is typed, so the button label, the notice and the route taken in
  // `confirmar` agree with each other.
  const precisa = abatimentoPedeAprovacao(fatura, nota.valorCentavos, alcadaBruta)
  // Takes the note's own month into account, so choosing another month can raise or lift the lock.
  const trava = podeMexerNoFaturamento({
    ...travas,
    acao: 'nota-de-credito',
    competenciaDaNota: nota.competencia,
  }).motivo

  // A request equal to one still pending is thrown as an error, so that `gravar` handles it like
  // any failed save and the window stays open.
  async function pedirNotaDeCredito() {
    const pedido = pedidoDeNotaDeCredito(fatura, nota, rotuloDoMotivoDaNota(nota.motivo))
    const repetido = recusaDoPedidoRepetido(pedido, pedidos)
    if (repetido) throw new Error(repetido)
    await pedirAprovacaoDoFaturamento(pedido, quem)
    return 'Pedido enviado — a nota só é lançada quando outra pessoa aprovar (fila "Aguardando aprovação").'
  }

  // Answers the server's own text, as pedirNotaDeCredito answers its fixed one; both suit `gravar`
  // in the same way.
  const lancarNotaDeCreditoNaFatura = async () =>
    (await acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId: fatura.id, nota, chave })).texto

  // The amount is checked against the balance on the expected day, the same figure the window
  // shows as still owed.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    errosDaNotaDeCredito({
      nota,
      saldoAntesCentavos: saldoNoDiaPrevisto(fatura),
      faturaCancelada: faturaCancelada(fatura),
    }),
  )

  // Field errors stop here, before anything is sent. The window closes only if the save succeeded,
  // so a failure keeps what was typed.
  async function confirmar() {
    if (cobrarErros()) return
    const feita = precisa
      ? gravar(pedirNotaDeCredito, 'o pedido de aprovação')
      : gravar(lancarNotaDeCreditoNaFatura, 'a nota de crédito')
    if (await feita) aoFechar()
  }

  // Any edit clears the last failure, which spoke of the earlier data. Fields that change together
  // belong in one call, because the spread starts from the note of the current render.
  function mudar(campos: Partial<DadosDaNotaDeCredito>) {
    setNota({ ...nota, ...campos })
    setFalha('')
  }

  // The lock's reason comes before the failure's text. Only the lock or a save in progress
  // disables the button: after a failure the person can try again.
  return { nota, erros, mudar, confirmar, precisa, impedimento: trava ?? falha, gravando, parado: gravando || !!trava }
}

export function JanelaDaNotaDeCredito({ fatura: aoAbrir, aoFechar }: { fatura: Fatura; aoFechar: () => void }) {
  // Prefers the invoice as read from the database and uses the one received until that arrives, so
  // the balance and the list of notes do not stay as they were when the window opened.
  const fatura = useDoc('faturas', aoAbrir.id).data ?? aoAbrir
  const { data: medicao } = useDoc('medicoes', fatura.medicaoId)
  // Warns of what the measurement has already discounted, so that the same amount is not abated
  // twice.
  const jaDescontado = medicao && oQueAMedicaoDescontou(medicao)
  // Also bounds the month field, which runs from the earlier of this month and the invoice's to
  // the next month. In 2025-03, an invoice of 2025-01 allows 2025-01 to 2025-04, and one of
  // 2025-05 allows 2025-03 to 2025-04. Sorting as text works because the year comes first.
  const mesDeHoje = hoje().slice(0, 7)
  const { nota, erros, mudar, confirmar, precisa, impedimento, gravando, parado } = useNovaNota(fatura, aoFechar)
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={`Nota de crédito — fatura ${fatura.numero || 'prevista'}`}
      principal={{
        rotulo: precisa ? 'Pedir aprovação' : 'Lançar a nota',
        fazendo: 'Gravando…',
        gravando,
        disabled: parado,
        aoClicar: confirmar,
      }}
    >
      <BlocoDaJanela
        apoio={`O cliente ainda deve ${formatarCentavos(saldoNoDiaPrevisto(fatura))}. A nota abate a dívida sem mudar o valor da fatura.`}
      >
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <CampoForm label="Valor do abatimento" required error={erros.valorCentavos}>
            <CampoDinheiro valueCents={nota.valorCentavos} aoMudar={valorCentavos => mudar({ valorCentavos })} />
          </CampoForm>
          <CampoForm label="Competência do crédito" required error={erros.competencia}>
            <CampoMes
              de={[competenciaDaFatura(fatura) || mesDeHoje, mesDeHoje].sort()[0]}
              ate={proximaCompetencia(mesDeHoje)}
              valor={nota.competencia}
              aoMudar={competencia => mudar({ competencia })}
            />
          </CampoForm>
          <CampoForm label="Motivo" required className={CAMPO_INTEIRO}>
            <Selecao value={nota.motivo} aoEscolher={motivo => mudar({ motivo })} opcoes={MOTIVOS_DA_NOTA_DE_CREDITO} />
          </CampoForm>
          <CampoForm label="Descrição" required error={erros.descricao} className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={500} value={nota.descricao} aoMudar={descricao => mudar({ descricao })} />
          </CampoForm>
          {jaDescontado && <Aviso className={CAMPO_INTEIRO}>{jaDescontado}</Aviso>}
          {precisa && (
            <Aviso gravidade="info" className={CAMPO_INTEIRO}>
              O abatido nesta fatura passa da alçada do faturamento: outra pessoa precisa aprovar.
            </Aviso>
          )}
          {impedimento && (
            <Aviso gravidade="impede" papel="alert" className={CAMPO_INTEIRO}>
              {impedimento}
            </Aviso>
          )}
        </GradeDoFormulario>
      </BlocoDaJanela>
      <NotasDeCreditoLancadas fatura={fatura} />
    </Janela>
  )
}
