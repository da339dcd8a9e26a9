/*
 * Puts a calculated termination term on screen and prints it. The view draws the net amount, the
 * deadline, the lines, the warnings and the rights from the term as received, adding up nothing
 * itself. The print button builds the paper from the same term and its input, so screen and paper
 * share one calculation, and reports a block or a failed opening as a toast. A class string for
 * the sticky footer is exported alongside.
 */
import { Printer } from 'lucide-react'
import type { Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import type { EntradaDaRescisao, TermoDeRescisao, VerbaDoTermo } from '@/folha/rescisao/termo'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { papelDoTermoDeRescisao } from './papelRescisao'

/**
 * Amounts are expected as positive cents even for a deduction, because the minus sign comes from
 * `tipo`: 15000 with 'desconto' reads as minus R$ 150,00. A negative value would show two signs.
 */
const Verba = ({ rotulo, referencia, fonte, tipo, centavos }: VerbaDoTermo) => (
  <tr className="border-b border-slate-100 align-top">
    <td className="py-1.5 pr-3">
      {rotulo} <span className="text-slate-600">{referencia && `· ${referencia}`}</span>
      {fonte && <p className="text-xs text-slate-500">{fonte}</p>}
    </td>
    <td className={`py-1.5 text-right whitespace-nowrap tabular-nums ${tipo === 'desconto' ? 'text-red-700' : ''}`}>
      {tipo === 'desconto' && '− '}
      {formatarCentavos(centavos)}
    </td>
  </tr>
)

const Destaque = ({ rotulo, valor }: { rotulo: string; valor: string }) => (
  <div className="min-w-36 flex-1 rounded-lg bg-slate-50 px-3 py-2">
    <dt className="text-xs text-slate-600">{rotulo}</dt>
    <dd className="text-lg font-semibold tabular-nums">{valor}</dd>
  </div>
)

export function TermoNaTela({ termo }: { termo: TermoDeRescisao }) {
  // The FGTS fine has its own box, shown only above zero, since it is not part of the net.
  // Repeated warnings are reduced to one through a `Set`, which also keeps their text usable as a
  // React key.
  const { verbas, liquidoCentavos, multaFgtsCentavos, pagarAteISO, avisos, direitos } = termo
  return (
    <section aria-label="Termo de rescisão" className="flex flex-col gap-3">
      <dl className="flex flex-wrap gap-2">
        <Destaque rotulo="Líquido" valor={formatarCentavos(liquidoCentavos)} />
        {multaFgtsCentavos > 0 && (
          <Destaque rotulo="Multa do FGTS, fora do líquido" valor={formatarCentavos(multaFgtsCentavos)} />
        )}
        <Destaque rotulo="Pagar até" valor={diaBr(pagarAteISO)} />
      </dl>
      <table className="w-full">
        <tbody>
          {verbas.map(verba => (
            <Verba key={verba.id} {...verba} />
          ))}
        </tbody>
        <tfoot className="font-semibold">
          <tr>
            <td className="py-2">Líquido a receber</td>
            <td className="py-2 text-right whitespace-nowrap tabular-nums">{formatarCentavos(liquidoCentavos)}</td>
          </tr>
        </tfoot>
      </table>
      {avisos.length > 0 && (
        <Aviso>
          {[...new Set(avisos)].map(aviso => (
            <p key={aviso} className="not-first:mt-1">
              {aviso}
            </p>
          ))}
        </Aviso>
      )}
      <p className="text-slate-600">{direitos.join(' ')}</p>
    </section>
  )
}

interface PropsDeImprimir {
  func: Funcionario
  entrada: EntradaDaRescisao
  termo: TermoDeRescisao
  /**
   * A text here stops the printing and becomes the message shown; null or absent lets it go on.
   */
  bloqueio?: string | null
}

export function ImprimirOTermo({ func, entrada, termo, bloqueio }: PropsDeImprimir) {
  const notify = useToast()
  const daCasa = marcaDaIdentidade(useIdentidadeVisual())
  // The button waits for this read, so the paper isn't built before the company's data and logo
  // have had a chance to arrive.
  const { data: empresa, carregando } = useDoc('empresas', func.empresaId)
  function imprimir() {
    // The company's logo comes first; `||` makes an empty one fall back to the logo of the house
    // identity, as a missing one does.
    const marca = { ...daCasa, logoDataUrl: empresa?.logoDataUrl || daCasa.logoDataUrl }
    // The block is tested first, so no paper is opened when there is one. Otherwise the value
    // returned by `abrirPapel` is taken as the problem to show, and a falsy one means there is
    // nothing to report.
    const problema =
      bloqueio || abrirPapel(papelDoTermoDeRescisao({ func, entrada, r: termo, empresa }, marca), 'o termo')
    if (problema) notify(problema, 'error')
  }
  return (
    <Botao variante="secundario" icone={<Printer size={14} />} disabled={carregando} onClick={imprimir}>
      Imprimir o termo
    </Botao>
  )
}

/** Fica à vista enquanto se rola o termo. */
export const RODAPE_DO_ACERTO =
  'sticky -bottom-4 -mx-4 -mb-4 flex flex-wrap justify-end gap-2 rounded-b-xl border-t border-slate-200 bg-white px-4 py-3 sm:-mx-5 sm:px-5'
