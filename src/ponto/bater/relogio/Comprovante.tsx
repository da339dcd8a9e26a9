import { noServidor } from '@nuvem/cliente/funcoes'
import { CircleCheck, CloudOff, FilePen } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { usePerderiaAoFechar } from '@/data/offline/usePerderiaAoFechar'
import { pluralizar } from '@/data/texto/basico'
import type { ComprovanteDaBatida } from './registrarBatida'

const NA_TELA_MS = 6_000

const documentosNoRelogio = noServidor<typeof import('@/assinaturas/minhas/servidor/documentosNoRelogio.funcao')>(
  'documentosNoRelogio',
  { prazoMs: NA_TELA_MS },
)

interface Props {
  funcionarioId: string
  comprovante: ComprovanteDaBatida
  nomeDaBatida: string
  recado: string
  aoSair: () => void
}

export function Comprovante({ funcionarioId, comprovante, nomeDaBatida, recado, aoSair }: Props) {
  const { nsr, nome, data, hash, cliente, pendente } = comprovante
  const { atual } = useLeitura(pendente ? null : funcionarioId, () => documentosNoRelogio({ funcionarioId }))
  const paraAssinar = atual?.valor ?? 0
  const soNestaPagina = usePerderiaAoFechar()
  const id = useId()
  const papel = useRef<HTMLElement>(null)
  const sair = useEffectEvent(aoSair)
  useEffect(() => {
    papel.current?.focus()
    const relogio = setTimeout(() => sair(), NA_TELA_MS)
    return () => clearTimeout(relogio)
  }, [])
  const linhas = { Data: diaBr(data), Cliente: cliente, NSR: String(nsr).padStart(9, '0'), Hash: hash }
  return (
    <>
      <section
        ref={papel}
        tabIndex={-1}
        aria-label="Comprovante"
        aria-describedby={id}
        className="w-full max-w-md rounded-2xl bg-(--superficie) p-5 outline-none"
      >
        <CircleCheck aria-hidden size={56} className="mx-auto text-emerald-500" />
        <div id={id}>
          <h1 className="mt-2 text-2xl font-semibold text-(--texto)">{nomeDaBatida} registrada</h1>
          <p className="text-6xl leading-tight font-semibold tabular-nums">{horaDoInstante(data)}</p>
          <p className="text-xl">{nome}</p>
        </div>
        <dl className="mt-4 grid grid-cols-[auto_1fr] gap-x-3 gap-y-1 border-t border-(--borda) pt-4 text-sm">
          {Object.entries(linhas).map(
            ([rotulo, valor]) =>
              valor && (
                <div key={rotulo} className="contents">
                  <dt className="text-left text-(--textoSuave)">{rotulo}</dt>
                  <dd className="text-right wrap-anywhere tabular-nums">{valor}</dd>
                </div>
              ),
          )}
        </dl>
        {pendente && (
          <p className="mt-4 flex items-center gap-3 rounded-lg bg-amber-100 px-3 py-2 text-left text-amber-950">
            <CloudOff aria-hidden className="shrink-0" />
            {soNestaPagina
              ? 'Pendente: a batida só existe nesta página. Não a feche até a rede voltar.'
              : 'Pendente: a batida está guardada neste aparelho e sobe sozinha quando a rede voltar.'}
          </p>
        )}
      </section>
      {paraAssinar > 0 && (
        <p className="flex max-w-md items-center gap-3 rounded-lg bg-sky-100 px-3 py-2 text-left text-sky-950">
          <FilePen aria-hidden className="shrink-0" />
          Você tem {pluralizar(paraAssinar, 'documento', 'documentos')} para assinar: abra o link que recebeu, ou fale
          com o RH.
        </p>
      )}
      {recado && <p className="max-w-2xl text-xl text-balance">{recado}</p>}
    </>
  )
}
