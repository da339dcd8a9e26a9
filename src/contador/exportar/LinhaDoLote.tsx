/*
 * Shows one export lot as a list item, with its number, month, author, counts and stored hash, and
 * offers it as neutral text, CSV or Excel. The neutral text is rebuilt from the lot's header and
 * entries, and a hook digests it in the browser and compares the result with the stored hash. That
 * comparison drives both the message beside the hash and the state of the three buttons, so all
 * formats are blocked together on a mismatch.
 */
import { Download } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { dataHoraBr, mesBr } from '@/data/calendario/textos'
import { exportarCsv } from '@/data/csv/csv'
import { baixar } from '@/data/pdf/entrega'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import { pluralizar } from '@/data/texto/basico'
import { sha256Hex } from '@/data/texto/sha256'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { arquivoNeutroDoLote, linhasDoLote, nomeDosArquivos, resumoForaDoLote } from './arquivoDoLote'
import type { LoteDeExportacao } from './tipos'

const SOBRE_O_RESUMO = 'A impressão digital do arquivo, tirada quando o lote foi gerado: se uma letra mudar, ela muda.'

/** Nulo enquanto não se sabe. */
function useConfere(texto: string, hash: string): boolean | null {
  // The text is kept beside its digest so that a digest can be matched to the text it was computed
  // from.
  const [feito, setFeito] = useState<{ texto: string; resumo: string } | null>(null)
  useEffect(() => {
    // Each run of the effect has its own flag: once the text changes or the item unmounts, a late
    // digest from that run is dropped instead of overwriting newer state.
    let naTela = true
    sha256Hex(texto).then(
      resumo => naTela && setFeito({ texto, resumo }),
      () => naTela && setFeito(null),
    )
    return () => {
      naTela = false
    }
  }, [texto])
  // Right after the text changes, the state still holds the previous digest, so the answer goes
  // back to null rather than reporting a false mismatch for one render.
  return feito?.texto === texto ? feito.resumo === hash : null
}

export function LinhaDoLote({ lote }: { lote: LoteDeExportacao }) {
  const { numero, geradoEm, geradoPorNome, hash, resumo, lancamentos = [] } = lote
  const notify = useToast()
  const texto = useMemo(() => arquivoNeutroDoLote(lote.cabecalho, lote.lancamentos ?? []), [lote])
  const confere = useConfere(texto, hash)
  const nome = nomeDosArquivos(lote)
  const fora = resumoForaDoLote(lote.foraDoLote)
  const contagens = [
    pluralizar(resumo.novos, 'novo', 'novos'),
    pluralizar(resumo.corrigidos, 'corrigido', 'corrigidos'),
    pluralizar(resumo.estornados, 'estornado', 'estornados'),
    pluralizar(lancamentos.length, 'lançamento', 'lançamentos'),
  ]
  // Only an explicit false disables the buttons; null, while the digest is pending or after it
  // failed, leaves them usable.
  const saida = { variante: 'escritorio', disabled: confere === false } as const
  const emPlanilha = () =>
    baixarPlanilha(linhasDoLote(lancamentos), nome, `Lote ${numero}`).catch(erro => notify(erro, 'error'))
  return (
    <li className="cartao flex flex-col gap-1.5 text-sm text-slate-600">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <h3 className="font-semibold text-slate-900">Lote nº {numero}</h3>
        <Selo semPonto>{mesBr(lote.competencia)}</Selo>
        <span>{[dataHoraBr(geradoEm), geradoPorNome].filter(Boolean).join(' · ')}</span>
      </div>
      <p className="text-slate-900">{contagens.join(' · ')} no arquivo</p>
      <p title={SOBRE_O_RESUMO} className="text-xs">
        SHA-256 <span className="font-mono break-all">{hash}</span>{' '}
        {confere && <span className="text-emerald-700">— conferido</span>}
        {confere === false && (
          <strong className="text-red-700">— não confere com o texto: não importe este lote e avise o suporte</strong>
        )}
      </p>
      {fora && <p>Fora deste lote: {fora}.</p>}
      {lote.foraSempre && <p className="text-xs">{lote.foraSempre}</p>}
      <div className="mt-1 flex flex-wrap gap-2">
        <Botao
          {...saida}
          icone={<Download aria-hidden size={14} />}
          onClick={() => baixar(texto, `${nome}.txt`, 'text/plain;charset=utf-8')}
        >
          Arquivo neutro (.txt)
        </Botao>
        <Botao {...saida} onClick={() => exportarCsv(linhasDoLote(lancamentos), nome)}>
          CSV
        </Botao>
        <Botao {...saida} onClick={emPlanilha}>
          Excel
        </Botao>
      </div>
    </li>
  )
}
