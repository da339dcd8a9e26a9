/*
 * Draws one company as a table row, with its readiness, its situation and the edit and delete
 * buttons. It reads and writes nothing: the readiness is worked out from the company received, and
 * the clicks go to the handlers given by the page. On narrow screens the hidden columns reappear
 * as small text under the name.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { corDoPonto, Selo } from '@/data/ui/avisos/Selo'
import { estilosDaTabela } from '@/data/ui/listas/tabela'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { Empresa } from '../tipos'
import { faltasDaEmpresa, prontidaoDaEmpresa } from './prontidao'

interface PropsDaLinha {
  empresa: Empresa
  /** Quantas, já escrito. */
  pessoas: string
  /** Ausente para quem não pode. */
  aoEditar?: () => void
  /**
   * When absent, the button stays in its place but disabled, so the actions column looks the same
   * for everyone. A missing aoEditar also turns the name into plain text.
   */
  aoExcluir?: () => void
}

const { td, numero } = estilosDaTabela
/**
 * Counterpart of the 'md:hidden' block under the name: at any width exactly one of the two is
 * visible. Changing the breakpoint in one place only would repeat or lose the data.
 */
const SO_NA_LARGA = 'max-md:hidden'

export function LinhaDaEmpresa({ empresa, pessoas, aoEditar, aoExcluir }: PropsDaLinha) {
  const { nome, nomeFantasia, logoDataUrl, ativo } = empresa
  // The || also catches an empty text, which ?? would let through as a blank cell.
  const cnpj = empresa.cnpj || 'sem CNPJ'
  // Recalculated on each drawing, so the dot and the text follow the company as soon as the list
  // changes.
  const { tom, texto } = prontidaoDaEmpresa(faltasDaEmpresa(empresa))
  // Built once and placed twice, in the wide column and in the narrow block. The dot is hidden
  // from screen readers because the text beside it already says the same.
  const prontidao = (
    <span className="inline-flex items-baseline gap-2">
      <span aria-hidden className={juntarClasses('size-2 shrink-0 rounded-full', corDoPonto[tom])} />
      {texto}
    </span>
  )
  return (
    <tr className={estilosDaTabela.linha}>
      <td className={td}>
        <div className="flex items-center gap-3">
          {logoDataUrl && <img src={logoDataUrl} alt="" width={40} height={32} className="h-8 w-10 object-contain" />}
          <div className="min-w-0">
            {aoEditar ? (
              <button
                type="button"
                onClick={aoEditar}
                className="text-left font-medium text-marca-700 hover:underline max-sm:py-1.5"
              >
                {nome}
              </button>
            ) : (
              <span className="font-medium text-slate-900">{nome}</span>
            )}
            {nomeFantasia && <p className="text-slate-600">{nomeFantasia}</p>}
            <div className="mt-1 flex flex-col gap-0.5 text-xs text-slate-600 md:hidden">
              <span className="tabular-nums">
                {cnpj} · {pessoas} pessoas
              </span>
              {prontidao}
            </div>
          </div>
        </div>
      </td>
      <td className={juntarClasses(td, 'whitespace-nowrap tabular-nums', SO_NA_LARGA)}>{cnpj}</td>
      <td className={juntarClasses(td, numero, SO_NA_LARGA)}>{pessoas}</td>
      <td className={juntarClasses(td, SO_NA_LARGA)}>{prontidao}</td>
      <td className={td}>{ativo === false ? <Selo>Inativa</Selo> : <Selo tom="ok">Ativa</Selo>}</td>
      <td className={juntarClasses(td, 'w-px pr-1.5 text-right whitespace-nowrap')}>
        <BotaoIcone title="Editar" aria-label={`Editar ${nome}`} disabled={!aoEditar} onClick={aoEditar}>
          <Pencil aria-hidden size={16} />
        </BotaoIcone>
        <BotaoIcone title="Excluir" aria-label={`Excluir ${nome}`} disabled={!aoExcluir} onClick={aoExcluir}>
          <Trash2 aria-hidden size={16} />
        </BotaoIcone>
      </td>
    </tr>
  )
}
