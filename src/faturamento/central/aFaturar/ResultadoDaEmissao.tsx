/*
 * Turns the outcome of a batch into a result list with one row per item, followed by notices about
 * the grouping of the new invoices. When grouping was not requested, or fewer than two invoices
 * came out, `juntadas` is null and the notices are left out.
 */
import { mesBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { emissaoDeuCerto, faturaDoResultado } from '../../emitir/resultadoDaEmissao'
import { ResultadoDoLote } from '../ResultadoDoLote'
import type { Central } from '../useCentral'
import type { FimDoLote } from './useLote'

interface Props {
  fim: FimDoLote
  nomes: Central['nomes']
  aoFechar: () => void
}

/**
 * An item that had already been issued counts as a success here, alongside the ones issued now.
 */
export function ResultadoDaEmissao({ fim: { resultados, juntadas }, nomes, aoFechar }: Props) {
  // Grouping failures carry invoice ids, while the user knows invoices by number. The number is
  // looked up in this batch's results, and the id is shown when there is none.
  const numeroDe = (id: string) => resultados.find(({ faturaId }) => faturaId === id)?.numero ?? id
  return (
    <ResultadoDoLote
      titulo="Resultado da emissão"
      aoFechar={aoFechar}
      linhas={resultados.map(resultado => ({
        chave: resultado.chave,
        titulo: `${nomes.cliente(resultado.item.clienteId) ?? 'Sem cliente'} · ${mesBr(resultado.item.competencia)}`,
        ok: emissaoDeuCerto(resultado) || resultado.estado === 'ja-estava',
        texto: resultado.texto,
        fatura: faturaDoResultado(resultado),
      }))}
    >
      {juntadas && (
        <Aviso gravidade="info">
          {pluralizar(juntadas.criadas.length, 'cobrança agrupada criada', 'cobranças agrupadas criadas')};{' '}
          {pluralizar(juntadas.ficamSeparadas, 'fatura fica separada', 'faturas ficam separadas')}.
        </Aviso>
      )}
      {juntadas?.falhas.map(({ faturaIds, motivo }) => (
        <Aviso key={faturaIds.join()}>
          Ficaram separadas as faturas {faturaIds.map(numeroDe).join(', ')}: {motivo}
        </Aviso>
      ))}
    </ResultadoDoLote>
  )
}
