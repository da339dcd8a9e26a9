/*
 * Records as paid the diárias somebody already settled outside the system, without a bank file.
 * The rows picked in the queue are fixed on opening, and their ids ask the server for the receipt
 * preview, which feeds the net values, the warnings and the wait on the main button. Confirming
 * checks the fields, then the preview, then calls the server, and tells the caller at the end.
 */
import { recusa } from '@nuvem/comum/erros'
import { useMemo, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { ehCaixa } from '@/financeiro/contas/tipos'
import { useContas } from '@/financeiro/contas/useContas'
import { avisosDoRecibo } from './avisosDoRecibo'
import { pagarDiariasPorFora, preverRecibo } from './chamadas'
import { errosDoPagoPorFora } from './errosDoPagoPorFora'
import type { LinhaDaFila } from './filaDasDiarias'

interface Props {
  linhas: readonly LinhaDaFila[]
  aoPagar: () => void
  aoFechar: () => void
}

export function JanelaPorFora({ linhas, aoPagar, aoFechar }: Props) {
  const [dia, setDia] = useState(hoje)
  const [motivo, setMotivo] = useState('')
  // Empty means the money came from the bank, which is a valid choice; an empty empresaId below
  // means the company is still to be chosen.
  const [caixaId, setCaixa] = useState('')
  const [empresaId, setEmpresa] = useState('')
  const { data: empresas } = useCollection('empresas')
  const caixas = useContas().ativas.filter(ehCaixa)
  // Pagas, elas saem da fila antes de a janela se fechar.
  const [presencas] = useState(() => linhas.map(({ presenca }) => presenca))
  const presencaIds = useMemo(() => presencas.map(({ id }) => id), [presencas])
  // The joined ids are the key of the reading, and they don't change while the window is open.
  // Until it ends previsto is missing; afterwards it carries either a value or an error.
  const { atual: previsto } = useLeitura(presencaIds.join(), () => preverRecibo(presencaIds))
  // The receipt's warnings come with presence ids, and this map turns them into names.
  const nomes = useMemo(() => new Map(presencas.map(um => [um.id, um.prestadorNome])), [presencas])
  // The net value from the preview wins; without one for this diária, the full value stands, or
  // zero if it has none. A diária of 15_000 with a net of 13_350 counts as 13_350.
  const pagoDe = ({ id, diariaCentavos = 0 }: (typeof presencas)[number]) =>
    previsto?.valor?.porPresenca[id]?.liquidoCentavos ?? diariaCentavos
  // The question appears when there is more than one company and the origin doesn't settle which
  // one paid. With two companies, a cash account tied to one of them dispenses with it, while the
  // bank or a cash account without a company asks.
  const perguntaAEmpresa = empresas.length > 1 && !caixas.find(({ id }) => id === caixaId)?.empresaId
  // Today is taken again at each check, so a window left open past midnight is judged by the new
  // day, though the date it opened with stays.
  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const doPagamento = errosDoPagoPorFora({ dia, motivo, presencas }, hoje())
    const empresa = perguntaAEmpresa && !empresaId && 'Escolha a empresa que pagou.'
    return { dia: doPagamento.dia, empresa, motivo: doPagamento.motivo }
  })

  async function fazer() {
    if (cobrarErros()) return
    // The button waits just while there is no answer, so a failed preview does get this far. The
    // screen is then showing full values, and confirming them would go against the INSS still to
    // be deducted.
    if (previsto?.erro) throw recusa('Não consegui calcular o INSS do recibo. Feche e abra esta janela de novo.')
    // Optional fields go just when they apply: spreading an empty text or false adds nothing. A
    // company chosen before switching to a cash account that has its own is therefore not sent.
    const feito = await pagarDiariasPorFora({
      presencaIds,
      dia,
      motivo,
      ...(caixaId && { caixaId }),
      ...(perguntaAEmpresa && { empresaId }),
    })
    // Called after the server has answered; if the call fails, the caller is not told that
    // anything was paid.
    aoPagar()
    return feito
  }

  // The title's total and the rows go through the same pagoDe, so the sum matches what is listed,
  // before and after the preview arrives.
  return (
    <JanelaDeAcao
      title="Já paguei por fora"
      subtitulo="Pelo celular, à mão ou em dinheiro: estas diárias saem da fila, e nenhum arquivo vai ao banco."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Dar por pagas', oQueSeFazia: 'dar as diárias por pagas', espera: !previsto, fazer }}
    >
      <CampoForm label="Dia em que o dinheiro saiu" required error={erros.dia}>
        <CampoData value={dia} max={hoje()} aoMudar={setDia} />
      </CampoForm>
      {caixas.length > 0 && (
        <CampoForm label="De onde saiu" hint="De um caixa em dinheiro, ele ganha a saída.">
          <Selecao
            value={caixaId}
            opcoes={caixas.map(({ id, apelido }) => ({ id, nome: apelido }))}
            vazio="Do banco"
            aoEscolher={setCaixa}
          />
        </CampoForm>
      )}
      {perguntaAEmpresa && (
        <CampoForm label="Empresa que pagou" required error={erros.empresa}>
          <Selecao value={empresaId} opcoes={empresas} vazio="Escolha" aoEscolher={setEmpresa} />
        </CampoForm>
      )}
      <CampoForm label="Como se pagou" required error={erros.motivo} hint="Fica gravado na diária.">
        <CampoTexto value={motivo} maxLength={200} placeholder="Ex.: Pix pelo celular" aoMudar={setMotivo} />
      </CampoForm>
      {avisosDoRecibo(previsto?.valor?.pessoas ?? [], nomes).map(texto => (
        <Aviso key={texto}>{texto}</Aviso>
      ))}
      <BlocoDaJanela titulo={`${presencas.length} diária(s) · ${formatarCentavos(somaDe(presencas, pagoDe))}`}>
        <ul className="max-h-60 divide-y divide-slate-200 overflow-y-auto">
          {presencas.map(presenca => (
            <li key={presenca.id} className="flex justify-between gap-3 py-2">
              <span>
                {presenca.prestadorNome} · {diaBr(presenca.data)}
              </span>
              <span className="tabular-nums">{formatarCentavos(pagoDe(presenca))}</span>
            </li>
          ))}
        </ul>
      </BlocoDaJanela>
    </JanelaDeAcao>
  )
}
