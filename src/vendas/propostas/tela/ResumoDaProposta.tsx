/*
 * Shows the price of the proposal beside what is still missing before it can be sent. The figures
 * come ready from montada.preco and the steps from passosDaProposta; the only thing changed here
 * is the discount, which goes up through mudar and returns as new props. A click on a step scrolls
 * the page to the section where it is filled in. ValorAceito is the reduced view for an accepted
 * proposal, with only the total and the number of people.
 */
import { Check, Circle } from 'lucide-react'
import { comInicialMaiuscula, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { passosDaProposta } from '../prontidao'
import type { FormularioDaProposta } from '../salvarProposta'
import type { ValoresDaProposta } from '../tipos'
import { ControleDeDesconto } from './ControleDeDesconto'
import { PrecoNasViradas } from './PrecoNasViradas'
import type { PropostaMontada } from './useFontesDaProposta'

/**
 * Maps each step's id to the DOM id of the section that resolves it. Three steps share the texts
 * section. A new step needs an entry here, and a renamed section must be renamed here too.
 */
const ONDE_FICA = {
  cliente: 'secao-cliente',
  postos: 'secao-postos',
  abertura: 'secao-textos',
  supervisor: 'secao-textos',
  convencao: 'secao-textos',
} as const

/**
 * If the section is not on the page, the optional call does nothing, so a click never fails.
 */
const irPara = (id: string) => document.getElementById(id)?.scrollIntoView({ behavior: 'smooth', block: 'start' })

interface Props {
  form: FormularioDaProposta
  montada: PropostaMontada
  /**
   * Receives only the changed field; here that is always descontoPct.
   */
  mudar: (mudanca: Partial<FormularioDaProposta>) => void
}

/**
 * Only exactly 1 takes the singular: 0 and 1.5 both give "pessoas".
 */
const pessoasEmTexto = (quantas: number) => `${quantidadeEmTexto(quantas)} ${quantas === 1 ? 'pessoa' : 'pessoas'}`

/** O que o cliente aceitou, sem o que só serve para mandar uma proposta. */
export const ValorAceito = ({ valores: { totalMensalCentavos, pessoas } }: { valores: ValoresDaProposta }) => (
  <SecaoDaPagina>
    <section aria-label="O preço" className="flex flex-col gap-2">
      <p className="text-sm text-slate-600">Valor aceito</p>
      <p className="text-2xl font-semibold text-slate-900 tabular-nums">{formatarCentavos(totalMensalCentavos)}</p>
      <p className="text-sm text-slate-600">{pessoasEmTexto(pessoas)}</p>
    </section>
  </SecaoDaPagina>
)

/** O preço e o que falta, sempre à vista de quem escreve. */
export function ResumoDaProposta({ form, montada, mudar }: Props) {
  // resultado is the calculated price, with its lines, pendencies and warnings; negociacao is the
  // same price after the discount. nasViradas may be null, which PrecoNasViradas handles itself.
  const { resultado, negociacao, nasViradas } = montada.preco
  const { passos, conteudo, prontos, total } = passosDaProposta(form, resultado)
  // Antes da primeira função, o que falta já está nos passos.
  const pendencias = form.itens.some(({ cargo }) => cargo?.trim()) ? resultado.pendencias : []
  // The large figure is the negotiated price, so it already has the discount taken off;
  // descontoCentavos is shown beside it only when above zero.
  const { precoNegociadoCentavos, descontoCentavos, resultadoMensalCentavos, resultadoPct } = negociacao
  // A missing discount goes to the control as 0, and its ceiling comes from the negotiation, not
  // from a constant here. What is left over per month appears only once the result has lines,
  // since without them there is no price to compare. Its percentage takes at most two decimals in
  // Brazilian format: 12.5 becomes "12,5%". With 3 of 5 steps done the heading reads "3 de 5
  // passos prontos", and it turns to "Pronta para enviar" when the two numbers match. The icons
  // are hidden from screen readers, so the sr-only text is what tells them whether a step is done.
  return (
    <SecaoDaPagina className="flex flex-col gap-4">
      <section aria-label="O preço" className="flex flex-col gap-2">
        <p className="text-sm text-slate-600">Valor mensal</p>
        <p className="text-2xl font-semibold text-slate-900 tabular-nums">{formatarCentavos(precoNegociadoCentavos)}</p>
        <p className="text-sm text-slate-600">
          {pessoasEmTexto(resultado.pessoas)}
          {descontoCentavos > 0 && ` · ${formatarCentavos(descontoCentavos)} de desconto`}
        </p>
        <ControleDeDesconto
          valor={form.descontoPct ?? 0}
          maximo={negociacao.descontoMaximoPct}
          aoMudar={descontoPct => mudar({ descontoPct })}
        />
        {resultado.linhas.length > 0 && (
          <p className="text-sm text-slate-600">
            Sobram {formatarCentavos(resultadoMensalCentavos)} por mês (
            {resultadoPct.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%).
          </p>
        )}
        {negociacao.negativo && <Aviso gravidade="impede">Com este desconto, o contrato dá prejuízo.</Aviso>}
        {negociacao.apertado && <Aviso>Sobra menos de 2% do preço: qualquer falta a mais vira prejuízo.</Aviso>}
        <PrecoNasViradas viradas={nasViradas} />
      </section>
      <ListaDeAvisos aVista={3}>
        {pendencias.map(({ oQueFalta, onde }) => (
          <Aviso key={oQueFalta} gravidade="impede">
            {oQueFalta} <span className="text-red-800">{onde}</span>
          </Aviso>
        ))}
        {resultado.avisos.map(({ texto, onde }) => (
          <Aviso key={texto}>
            {texto} {onde && <span className="text-amber-900">{comInicialMaiuscula(onde)}</span>}
          </Aviso>
        ))}
      </ListaDeAvisos>
      <section aria-label="O que falta">
        <p className="mb-1 text-sm font-medium text-slate-900">
          {prontos === total ? 'Pronta para enviar' : `${prontos} de ${total} passos prontos`}
        </p>
        <ul className="flex flex-col">
          {passos.map(({ id, titulo, ajuda, pronto }) => (
            <li key={id}>
              <button
                type="button"
                onClick={() => irPara(ONDE_FICA[id])}
                className="alvo flex w-full items-start gap-2 rounded-md px-1 py-1 text-left text-sm hover:bg-slate-50"
              >
                {pronto ? (
                  <Check aria-hidden size={16} className="mt-0.5 shrink-0 text-emerald-600" />
                ) : (
                  <Circle aria-hidden size={16} className="mt-0.5 shrink-0 text-slate-400" />
                )}
                <span className="min-w-0">
                  <span className="text-slate-900">{titulo}</span>
                  <span className="sr-only">{pronto ? ' (pronto)' : ' (falta)'}</span>
                  {!pronto && <span className="block text-xs text-slate-600">{ajuda}</span>}
                </span>
              </button>
            </li>
          ))}
        </ul>
      </section>
      {conteudo.length > 0 && (
        <details className="text-sm">
          <summary className="alvo cursor-pointer font-medium text-marca-700">
            O documento leva {pluralizar(conteudo.length, 'parte', 'partes')}
          </summary>
          <ul className="mt-1 list-disc pl-5 text-slate-700">
            {conteudo.map(parte => (
              <li key={parte}>{parte}</li>
            ))}
          </ul>
        </details>
      )}
    </SecaoDaPagina>
  )
}
