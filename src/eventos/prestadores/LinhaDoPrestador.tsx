/*
 * Draws one person's row in the register: a checkbox for the book, a wide button that opens the
 * record, warning badges and up to three icon buttons. The row keeps no state of its own. What it
 * shows is derived on each render from the record, the current day and the viewer's right to see
 * values, and the gestures go back to the page through the callbacks it was given.
 */
import { Pencil, ScanFace, Trash2 } from 'lucide-react'
import type { Prestador } from '@/cadastro/prestador'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { VIGILANTE } from '../noite/textosDosLinks'
import { estadoDaValidade } from './filtrosDosPrestadores'
import { temChave } from './pixDoPrestador'
import { Retrato } from './Retrato'

interface Props {
  prestador: Prestador
  hoje: string
  veValores: boolean
  /**
   * Typed as whatever marca of useMarcados returns, because the object is spread whole onto
   * CaixaDaLinha; a change in that hook's result reaches the checkbox without passing through any
   * code here.
   */
  noBook: ReturnType<ReturnType<typeof useMarcados>['marca']>
  aoAbrir: () => void
  /**
   * Null means the gesture is not offered: the icon button is left out, not disabled. The same
   * holds for aoTirarFoto and aoExcluir, so the page decides permissions and the row only obeys.
   */
  aoEditar: (() => void) | null
  aoTirarFoto: (() => void) | null
  aoExcluir: (() => void) | null
}

export function LinhaDoPrestador({
  prestador: p,
  hoje,
  veValores,
  noBook,
  aoAbrir,
  aoEditar,
  aoTirarFoto,
  aoExcluir,
}: Props) {
  // Stays false when values are hidden or the rate is missing or 0, and filter(Boolean) then drops
  // it from the line under the name. With no formatted CPF, one role "Garçom" and no rate, that
  // line reads "sem CPF · Garçom".
  const diaria = veValores && !!p.diariaPadraoCentavos && dinheiro(p.diariaPadraoCentavos)
  // Both expiry dates are judged against the hoje prop, so the rows of one list agree on the day.
  // The recycling date only earns a badge when the roles include VIGILANTE; the CNV date is
  // checked for everyone.
  const vencida = (dia: unknown) => estadoDaValidade(dia, hoje) === 'vencida'
  // The badges are independent of each other, so one person can carry several. A record without a
  // status gets neither the red nor the faded style.
  return (
    <div
      className={juntarClasses(
        'cartao flex flex-wrap items-center gap-x-3 gap-y-2 py-2',
        p.status === 'Bloqueado' && 'border-red-200 bg-red-50',
        p.status === 'Inativo' && 'apagado',
      )}
    >
      <CaixaDaLinha title="Marcar para o book" rotulo={`Marcar para o book: ${p.nome}`} {...noBook} />
      <button
        type="button"
        title="Abrir ficha (histórico e recibo)"
        onClick={aoAbrir}
        className="alvo -my-1 flex min-w-0 flex-1 basis-64 items-center gap-3 rounded-md py-1 text-left hover:bg-slate-50"
      >
        <Retrato nome={p.nome} url={p.fotoUrl} tamanho={40} />
        <span className="min-w-0">
          <span className="block truncate font-medium text-slate-900">{p.nome}</span>
          <span className="block truncate text-sm text-slate-600 tabular-nums max-sm:whitespace-normal">
            {[formatarCpf(p.cpf) || 'sem CPF', ...(p.funcoes ?? []), diaria].filter(Boolean).join(' · ')}
          </span>
        </span>
      </button>
      <span className="flex flex-wrap gap-1.5 max-sm:mr-auto">
        {p.status === 'Bloqueado' && <Selo tom="grave">bloqueado</Selo>}
        {!p.temBiometria && <Selo tom="atencao">sem rosto</Selo>}
        {!temChave(p) && <Selo tom="atencao">sem PIX</Selo>}
        {vencida(p.cnvValidade) && <Selo tom="grave">CNV vencida</Selo>}
        {p.funcoes?.includes(VIGILANTE) && vencida(p.reciclagemValidade) && <Selo tom="grave">recicl. vencida</Selo>}
      </span>
      <span className="flex">
        {aoTirarFoto && (
          <BotaoIcone title="Cadastrar/refazer o rosto" aria-label={`Rosto de ${p.nome}`} onClick={aoTirarFoto}>
            <ScanFace aria-hidden size={16} />
          </BotaoIcone>
        )}
        {aoEditar && (
          <BotaoIcone title="Editar" aria-label={`Editar ${p.nome}`} onClick={aoEditar}>
            <Pencil aria-hidden size={16} />
          </BotaoIcone>
        )}
        {aoExcluir && (
          <BotaoIcone title="Excluir" aria-label={`Excluir ${p.nome}`} onClick={aoExcluir}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </span>
    </div>
  )
}
