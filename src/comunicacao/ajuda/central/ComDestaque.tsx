/*
 * Marks the words of a text that begin with a searched word, comparing them in normalised form.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { termosDaBusca } from '../termos/termosDaBusca'

/**
 * The capturing group makes split keep the words, which land on odd indexes: "dar férias" gives
 * "", "dar", " ", "férias", "".
 */
const PALAVRA = /([\p{L}\p{N}]+)/u

/** O texto com as palavras da busca marcadas, mesmo escritas sem acento. */
export function ComDestaque({ texto, consulta }: { texto: string; consulta: string }) {
  const procuradas = termosDaBusca(consulta).flatMap(({ digitado }) => digitado.split(' '))
  return texto.split(PALAVRA).map((parte, i) =>
    i % 2 && procuradas.some(procurada => normalizarTexto(parte).startsWith(procurada)) ? (
      <mark key={i} className="bg-amber-100 text-inherit">
        {parte}
      </mark>
    ) : (
      parte
    ),
  )
}
