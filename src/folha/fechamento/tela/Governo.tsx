/*
 * Follows what the month owes the government: the eSocial steps on one side and the two payment
 * guides on the other. Steps, record, deadlines and estimated amounts come ready in the month, and
 * the actions and their windows come from a hook. The guides share one origin line, which tells
 * where the amounts came from or why there are none. Payment does not happen here; each card links
 * to the official portal.
 */
import { Download, ExternalLink } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ValoresDasGuias } from '@/cadastro/esocial/competencia'
import type { PrazoDoMes } from '@/data/base/agenda'
import { dataHoraBr } from '@/data/calendario/textos'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { BOM_UTF8 } from '@/data/csv/csv'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Valores } from '@/data/ui/pagina/Valores'
import { linhasDasDiferencas } from '@/esocial/mes/textosDaConferencia'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { conferenciaEmCsv } from './conferenciaEmCsv'
import { origemDasGuias } from './papelDoResumo'
import { type AcaoDoPasso, ESTADOS_DO_PASSO } from './passosDoMes'
import { useAcoesDoPeriodo } from './useAcoesDoPeriodo'
import type { FechamentoDoMes } from './useFechamentoDoMes'

/**
 * Labels of the actions that go through abrir. The other two, corrigir and aprovar, have buttons
 * of their own in botaoDe.
 */
const BOTOES = { gerarMes: 'Gerar o mês', fecharMes: 'Fechar o mês', reabrirMes: 'Reabrir' }
/**
 * With 23 differences, 20 are listed and a sentence points to the download for the other 3.
 */
const DIFERENCAS_A_VISTA = 20

/**
 * The step data decides what is shown, but the buttons also depend on podeAgir: without it, each
 * step keeps its text and seal and loses its actions.
 */
function Passos({ mes }: { mes: FechamentoDoMes }) {
  const { passos, registro, competencia, empresa } = mes
  // The windows come from the same hook as abrir and are rendered after the list, outside any
  // step, so they do not depend on which buttons are showing.
  const { podeAgir, abrir, aAprovar, aprovar, janelas } = useAcoesDoPeriodo(mes, competencia)
  const conferencia = registro?.conferencia
  const diferencas = linhasDasDiferencas(conferencia)

  // Turns an action into its control: a link for corrections, approval with the number of drafts,
  // and a plain button for the rest. The first two must return early, since BOTOES has no label
  // for them.
  function botaoDe(acao: AcaoDoPasso) {
    if (acao === 'corrigir')
      return (
        <LinkDeRota key={acao} to={`/app/esocial?aba=acao&empresa=${empresa?.id}`}>
          Corrigir
        </LinkDeRota>
      )
    // With no drafts this returns false, which React does not draw, so the step stays without the
    // button.
    if (acao === 'aprovar')
      return (
        aAprovar > 0 && (
          <Botao key={acao} onClick={aprovar}>
            Aprovar os rascunhos ({aAprovar})
          </Botao>
        )
      )
    return (
      <Botao key={acao} variante="secundario" onClick={() => abrir(acao)}>
        {BOTOES[acao]}
      </Botao>
    )
  }

  // Without a conference there is no button at all. The BOM goes in front of the text so that
  // Excel reads the accents as UTF-8. The file carries the month in its name, as in
  // conferencia-esocial-2026-05.csv.
  const baixar = conferencia && (
    <Botao
      variante="secundario"
      icone={<Download aria-hidden size={16} />}
      onClick={() =>
        baixarArquivoDeTexto(
          BOM_UTF8 + conferenciaEmCsv(conferencia),
          `conferencia-esocial-${competencia}.csv`,
          'text/csv',
        )
      }
    >
      Baixar a conferência
    </Botao>
  )
  return (
    <SecaoDaPagina>
      <CartaoTitulo acoes={baixar}>Os passos do mês</CartaoTitulo>
      <ol className="divide-y divide-slate-100">
        {passos.map(({ numero, titulo, estado, resumo, quem, em, acoes }) => (
          <li key={numero} className="flex flex-wrap items-center gap-x-3 gap-y-2 py-2.5 text-sm">
            <span className="w-4 shrink-0 text-slate-600 tabular-nums">{numero}.</span>
            <div className="min-w-40 flex-1">
              <p className="font-medium text-slate-900">{titulo}</p>
              <p className="text-slate-600">
                {resumo}
                {quem && ` · por ${quem} em ${dataHoraBr(em)}`}
              </p>
            </div>
            <div className="ml-auto flex flex-wrap items-center justify-end gap-x-3 gap-y-2">
              {podeAgir && acoes?.map(botaoDe)}
              <Selo tom={ESTADOS_DO_PASSO[estado].tom}>{ESTADOS_DO_PASSO[estado].rotulo}</Selo>
            </div>
          </li>
        ))}
      </ol>
      {diferencas.length > 0 && (
        <Aviso>
          <ul className="flex flex-col gap-1">
            {diferencas.slice(0, DIFERENCAS_A_VISTA).map(({ id, texto }) => (
              <li key={id}>{texto}</li>
            ))}
          </ul>
          {diferencas.length > DIFERENCAS_A_VISTA && <p>As outras estão em "Baixar a conferência".</p>}
        </Aviso>
      )}
      {janelas}
    </SecaoDaPagina>
  )
}

/**
 * What one guide card needs. The deadlines arrive already filtered, and children is the optional
 * breakdown placed between the amount and the comparison.
 */
interface PropsDaGuia {
  titulo: string
  origem: string
  /**
   * Undefined means there is no amount yet and shows a dash; zero is a real amount and is
   * formatted as such.
   */
  centavos?: number
  comparacao?: string | null
  prazos: readonly PrazoDoMes[]
  portal: [rotulo: string, endereco: string]
  children?: ReactNode
}

/**
 * There are two rotulo here: inside the deadline list it is the name of the deadline, and in the
 * button below it is again the label of the portal.
 */
const Guia = ({ titulo, origem, centavos, comparacao, prazos, portal: [rotulo, endereco], children }: PropsDaGuia) => (
  <SecaoDaPagina className="flex flex-col items-start gap-3 *:w-full">
    <div>
      <h3 className="text-sm font-semibold text-slate-900">{titulo}</h3>
      <p className="mt-1 text-2xl font-semibold text-slate-900 tabular-nums">
        {centavos === undefined ? '—' : formatarCentavos(centavos)}
      </p>
      <p className="text-xs text-slate-600">{origem}</p>
    </div>
    {children}
    {comparacao && <p className="text-sm text-slate-700">{comparacao}</p>}
    <ul className="text-xs text-slate-600">
      {prazos.map(({ chave, rotulo, texto, alternativa }) => (
        <li key={chave}>
          {rotulo}: <b className="font-medium text-slate-900">{texto}</b> {alternativa}
        </li>
      ))}
    </ul>
    <div>
      <BotaoDeLink href={endereco} target="_blank" rel="noreferrer" icone={<ExternalLink aria-hidden size={16} />}>
        {rotulo}
      </BotaoDeLink>
    </div>
  </SecaoDaPagina>
)

/**
 * The parts that explain the DCTFWeb total. Revenue codes are optional and come indented under
 * social security, as its detail and not as further amounts to add. The minus sign of the
 * deductions is typed in the markup, in front of the amount as it was received. An IRRF of null
 * says the return has not come back, which is different from zero.
 */
const PartesDaDctfweb = ({ guias: { dctfweb, codigosDeReceita } }: { guias: ValoresDasGuias }) => (
  <Valores
    linhas={[
      ['Previdência (todos os códigos de receita)', formatarCentavos(dctfweb.previdenciaCentavos)],
      ...(codigosDeReceita ?? []).map(({ rotulo, texto }) => [`· ${rotulo}`, texto] as const),
      [
        'Deduções (salário-família e salário-maternidade)',
        <span key="deducoes" className="text-red-700">
          − {formatarCentavos(dctfweb.deducoesCentavos)}
        </span>,
      ],
      [
        'IRRF do mês (S-5012)',
        dctfweb.irrfCentavos === null ? 'ainda não voltou' : formatarCentavos(dctfweb.irrfCentavos),
      ],
    ]}
  />
)

/**
 * The key prefix sends each deadline to exactly one card: those of the FGTS to theirs, and
 * whatever is left to the DCTFWeb. A new key without this prefix therefore lands in the DCTFWeb
 * card.
 */
const ehDoFgts = ({ chave }: PrazoDoMes) => chave.startsWith('agenda.fgts')

/**
 * Both cards are drawn even without guides, with dashes for the amounts, so the deadlines and the
 * portals stay within reach.
 */
export function Governo({ mes }: { mes: FechamentoDoMes }) {
  // The empty object allows the destructuring when the month has no guides yet; both names are
  // then undefined.
  const { guias, comparacao } = mes.guias ?? {}
  // The order matters: a failed estimate is told first, then one in progress, and only with
  // neither is it said that there is no closed payroll.
  const semGuias = mes.erroDaEstimativa
    ? mensagemDeErro(mes.erroDaEstimativa, 'estimar as guias')
    : mes.estimando
      ? 'Calculando…'
      : 'Sem folha fechada.'
  // Guides that did arrive take precedence, and the texts above appear only in their absence.
  const origem = guias ? `Guias: ${origemDasGuias(guias, mes)}` : semGuias
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Passos mes={mes} />
      <div className="flex flex-col gap-4">
        {!!guias?.avisos.length && <Aviso gravidade="info">{guias.avisos.join(' ')}</Aviso>}
        <Guia
          titulo="DCTFWeb (previdência e IRRF)"
          origem={origem}
          centavos={guias?.dctfweb.totalCentavos}
          comparacao={comparacao?.previdencia}
          prazos={mes.prazos.filter(prazo => !ehDoFgts(prazo))}
          portal={['Abrir o e-CAC (DCTFWeb)', 'https://cav.receita.fazenda.gov.br/']}
        >
          {guias && <PartesDaDctfweb guias={guias} />}
        </Guia>
        <Guia
          titulo="FGTS Digital"
          origem={origem}
          centavos={guias?.fgtsCentavos}
          comparacao={comparacao?.fgts}
          prazos={mes.prazos.filter(ehDoFgts)}
          portal={['Abrir o FGTS Digital (Pix)', 'https://fgtsdigital.sistema.gov.br/']}
        />
      </div>
    </div>
  )
}
