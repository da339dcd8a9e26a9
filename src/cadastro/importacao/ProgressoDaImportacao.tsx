/*
 * Draws a running import from the counts it receives and keeps no local state. "Parar" calls
 * pararImportacao and stays disabled once parando is set, so a stop is asked for once. Whether the
 * server can be reached changes only the message under the bar.
 */
import { useTemServidor } from '@/data/offline/useTemServidor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { type ImportacaoAtual, pararImportacao } from './importacaoAtual'

export function ProgressoDaImportacao({ arquivo, total, feitas, parando }: ImportacaoAtual) {
  const conectado = useTemServidor()
  // Rounded to a whole percent: 37 of 120 is 30.83 and shows 31%. It can read 100% before the end,
  // as 399 of 400 is 99.75; the exact count is in the text below while connected. The total must
  // be above zero, since 0 / 0 would print NaN.
  const porcento = Math.round((feitas / total) * 100)
  return (
    <SecaoDaPagina className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <div className="min-w-0">
          <h3 id="importando" className="font-semibold text-slate-900">
            {parando ? 'Parando…' : 'Importando'}
          </h3>
          <p className="truncate text-sm text-slate-600">{arquivo}</p>
        </div>
        <Botao variante="secundario" disabled={parando} onClick={pararImportacao}>
          Parar
        </Botao>
      </div>
      <div className="flex items-center gap-3">
        <progress
          aria-labelledby="importando"
          value={feitas}
          max={total}
          className="block h-2 w-full appearance-none overflow-hidden rounded-full bg-slate-200 [&::-moz-progress-bar]:bg-marca-600 [&::-webkit-progress-bar]:bg-slate-200 [&::-webkit-progress-value]:bg-marca-600"
        />
        <span className="w-12 shrink-0 text-right text-sm font-medium tabular-nums">{porcento}%</span>
      </div>
      {conectado ? (
        <p className="text-sm text-slate-600">
          {feitas.toLocaleString('pt-BR')} de {total.toLocaleString('pt-BR')} linhas. Pode trabalhar em outras telas; só
          não feche esta janela.
        </p>
      ) : (
        <Aviso papel="status">
          Sem conexão. A importação espera e continua sozinha quando a internet voltar — não feche esta janela.
        </Aviso>
      )}
    </SecaoDaPagina>
  )
}
