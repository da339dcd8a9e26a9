import { diaBr } from '@/data/calendario/textos'
import { corDoPonto, type Tom } from '@/data/ui/avisos/Selo'
import { Janela } from '@/data/ui/janelas/Janela'
import type { PresencaDeEvento, RemessaDeEvento } from '../tiposDaNoite'
import { type ItemDaLinhaDoTempo, linhaDoTempoDoPagamento } from './linhaDoTempo'

const TONS: Readonly<Record<ItemDaLinhaDoTempo['tom'], Tom>> = {
  neutro: 'neutro',
  aviso: 'atencao',
  bom: 'ok',
  ruim: 'grave',
}

interface Props {
  presenca: PresencaDeEvento
  remessas: readonly RemessaDeEvento[]
  aoFechar: () => void
}

export function LinhaDoTempoDaDiaria({ presenca, remessas, aoFechar }: Props) {
  const { prestadorNome, localNome, data } = presenca
  const itens = linhaDoTempoDoPagamento(presenca, remessas)
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="O pagamento desta diária"
      subtitulo={`${prestadorNome} · ${localNome} · ${diaBr(data)}`}
    >
      {itens.length ? (
        <ol className="flex flex-col gap-3 text-sm">
          {itens.map(({ em, texto, tom }, i) => (
            <li key={i} className="flex gap-2.5">
              <span aria-hidden className={`mt-1.5 size-2 shrink-0 rounded-full ${corDoPonto[TONS[tom]]}`} />
              <span className="min-w-0">
                {texto}
                {em && <span className="block text-xs text-slate-600">{em}</span>}
              </span>
            </li>
          ))}
        </ol>
      ) : (
        <p className="text-sm text-slate-700">Esta diária ainda não foi ao banco.</p>
      )}
    </Janela>
  )
}
