/*
 * Shows what the law says today for one key, using only the rows of global scope, with the origin
 * seal and source when a row is found.
 */
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { hoje } from '@/data/calendario/fuso'
import { ehTipoDeOrigem, SeloDaOrigem } from '../../pecas/SeloDaOrigem'
import { LinkDaFonte } from '../../pecas/TelaDaCentral'
import type { ChaveDoCatalogo } from '../../valores/chaves'
import { leiHoje } from './leiHoje'

export function ValorDaLeiHoje({ info: { chave, unidade, def } }: { info: ChaveDoCatalogo }) {
  const linhas = useFonteDaBase().linhas.filter(linha => linha.chave === chave && linha.escopo.tipo === 'global')
  const { texto, linha } = leiHoje({ linhas, unidade, dia: hoje(), daBase: !!def })
  if (!linha) return <span className="whitespace-normal text-slate-600">{texto}</span>
  // A situation that is not a known origin type is shown as "a_confirmar", so an unexpected value
  // still gets a seal.
  return (
    <div className="whitespace-normal">
      {texto} <SeloDaOrigem tipo={ehTipoDeOrigem(linha.situacao) ? linha.situacao : 'a_confirmar'} />
      <p className="max-w-64 text-xs text-slate-600">
        {linha.url ? <LinkDaFonte url={linha.url}>{linha.fonte ?? 'Ler a norma'}</LinkDaFonte> : linha.fonte}
      </p>
    </div>
  )
}
