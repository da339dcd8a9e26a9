/*
 * Reports how a batch ended, one row per item, with a summary in the subtitle and a link to the
 * fatura where there is one. A row has three outcomes: it went well, the fatura was issued but a
 * later step failed, or nothing was issued. The icon and the summary both derive them from ok and
 * emitida.
 */
import type { ReactNode } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { IconeDeGravidade } from '@/data/ui/avisos/gravidade'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'

export interface LinhaDoResultado {
  chave: string
  titulo: string
  /**
   * Takes precedence over emitida, which matters only when this is false.
   */
  ok: boolean
  /** A fatura saiu, e o que falhou foi o que vinha depois dela. */
  emitida?: boolean
  texto: string
  /** A que saiu, para a abrir dali; só nas telas da central, que a mostram. */
  fatura?: { id: string; numero: string | null }
}

/**
 * Adds fatura to a copy of the current address parameters. CentralFaturamentoPage reads that
 * parameter and opens the detail.
 */
function LinkDaFatura({ id, numero }: NonNullable<LinhaDoResultado['fatura']>) {
  const [parametros] = useParametrosDaUrl()
  return (
    <LinkDeRota to={`?${comParametros({ fatura: id })(new URLSearchParams(parametros))}`}>
      {`Abrir a fatura${numero ? ` nº ${numero}` : ''}`}
    </LinkDeRota>
  )
}

/**
 * A failure after issuing is a warning, not a block, because the fatura exists.
 */
const gravidadeDa = ({ ok, emitida }: LinhaDoResultado) => (ok ? 'certo' : emitida ? 'atencao' : 'impede')

/** "0 de 2 sem problema" faria pensar que nenhuma saiu. */
function resumoDas(linhas: readonly LinhaDoResultado[]): string {
  // With one row ok, one issued with a later failure and one not issued, the text starts "1 de 3
  // sem problema" and goes on to count 1 fatura with something to resolve. The row that wasn't
  // issued shows only as the gap between 1 and 3.
  const porResolver = linhas.filter(({ ok, emitida }) => emitida && !ok).length
  const semProblema = `${linhas.filter(({ ok }) => ok).length} de ${linhas.length} sem problema`
  if (!porResolver) return semProblema
  return `${semProblema}; ${pluralizar(porResolver, 'fatura saiu', 'faturas saíram')} com algo por resolver`
}

interface Props {
  titulo: string
  linhas: readonly LinhaDoResultado[]
  aoFechar: () => void
  children?: ReactNode
}

export const ResultadoDoLote = ({ titulo, linhas, aoFechar, children }: Props) => (
  <Janela
    open
    title={titulo}
    subtitulo={resumoDas(linhas)}
    aoFechar={aoFechar}
    footer={<Botao onClick={aoFechar}>Concluir</Botao>}
  >
    <div className="flex flex-col gap-3">
      {children}
      <ul className="divide-y divide-slate-100 text-sm">
        {linhas.map(linha => (
          <li key={linha.chave} className="flex gap-2 py-2">
            <IconeDeGravidade gravidade={gravidadeDa(linha)} className="mt-0.5" />
            <div className="min-w-0">
              <p className="font-medium text-slate-900">{linha.titulo}</p>
              <p className="text-slate-600">{linha.texto}</p>
              {linha.fatura && <LinkDaFatura {...linha.fatura} />}
            </div>
          </li>
        ))}
      </ul>
    </div>
  </Janela>
)
