/*
 * Shows the notes of one invoice and, when the rules allow, the form to issue another. The lists
 * and the notes are read separately, and podeEmitirNota decides only after both have arrived. The
 * same content serves bare in a drawer or under a heading as a section.
 */
import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { dadosFiscaisDaEmpresa } from '../fiscal/dadosFiscaisDaEmpresa'
import type { Fatura } from '../tipos'
import { CartaoDaNota } from './CartaoDaNota'
import { contextoDaNota } from './contextoDaNota'
import { EmissaoDaNota } from './EmissaoDaNota'
import { podeEmitirNota } from './regrasDaNota'
import { useListasDaNota } from './useListasDaNota'

/** As notas de uma fatura, da mais nova à mais velha, e a emissão enquanto nenhuma vale. */
export function NotasDaFatura({ fatura }: { fatura: Fatura }) {
  const { listas, carregando, erro } = useListasDaNota()
  const {
    data: notas,
    carregando: lendo,
    erro: falha,
  } = useCollection('notas_fiscais', onde('faturaId', '==', fatura.id))
  // Leaving on error or loading comes before the rule below, because judging with a partial list
  // of notes could offer an issue that an existing note forbids.
  if (falha) return <ErroComTentar mensagem="Não consegui ler as notas desta fatura." />
  if (erro) return <ErroComTentar mensagem={erro} />
  if (carregando || lendo) return <Esqueleto />
  // The rule weighs the invoice, all its notes and the environment set for its company. The reason
  // for a refusal is shown only when there are no notes, since otherwise the cards take its place.
  const { pode, motivo } = podeEmitirNota(
    fatura,
    notas,
    dadosFiscaisDaEmpresa(contextoDaNota(fatura, listas).empresa).ambiente,
  )
  // The key discards what the form holds when the invoice changes. An invoice with a note number
  // recorded from outside gets the form folded inside details, so issuing a second note takes a
  // deliberate step.
  const emissao = <EmissaoDaNota key={fatura.id} fatura={fatura} listas={listas} />
  return (
    <div className="space-y-3">
      {[...notas]
        .sort((a, b) => b.criadaEm.localeCompare(a.criadaEm))
        .map(nota => (
          <CartaoDaNota key={nota.id} nota={nota} fatura={fatura} notas={notas} listas={listas} />
        ))}
      {!pode && !notas.length && <p className="text-sm text-slate-600">{motivo}</p>}
      {pode && !fatura.numeroNotaFiscal && emissao}
      {pode && fatura.numeroNotaFiscal && (
        <>
          <Aviso gravidade="info">A nota nº {fatura.numeroNotaFiscal} desta fatura foi emitida fora do sistema.</Aviso>
          <details>
            <summary className="cursor-pointer py-1 text-sm text-slate-600">Emitir outra por aqui mesmo assim</summary>
            {emissao}
          </details>
        </>
      )}
    </div>
  )
}

export const SecaoDaNotaFiscal = ({ fatura }: { fatura: Fatura }) => (
  <section aria-label="Nota fiscal" className="space-y-2">
    <h3 className="text-sm font-semibold text-slate-900">Nota fiscal (NFS-e)</h3>
    <NotasDaFatura fatura={fatura} />
  </section>
)
