/*
 * Shows notices with the first sentence in bold and, where linkDeCorrecao finds one for the text,
 * a link below it.
 */
import { Link } from 'react-router'
import type { Periodo } from '@/data/calendario/dias'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { linkDeCorrecao } from './linkDeCorrecao'

/**
 * Cuts at the first full stop or colon followed by a space, before a spaced dash, or at the end.
 * "Falta 1.250. Confira" gives "Falta 1.250." and " Confira". An empty text does not match, hence
 * the fallback to an empty list.
 */
const PRIMEIRA_FRASE = /^(.+?(?:[.:](?= )|(?= — )|$))(.*)$/s
const AVISOS_A_VISTA = 6

interface Props {
  texto: string
  tamanho?: 'normal' | 'grande'
  periodo?: Periodo
}

export function CaixaDoAviso({ texto, tamanho = 'normal', periodo }: Props) {
  const [, frase, resto] = PRIMEIRA_FRASE.exec(texto) ?? []
  const link = linkDeCorrecao(texto, periodo)
  return (
    <Aviso
      gravidade={texto.startsWith('Saldo conferido') ? 'certo' : link || tamanho === 'grande' ? 'atencao' : 'info'}
    >
      <p className={tamanho === 'grande' ? 'text-base' : undefined}>
        <b className="font-semibold">{frase}</b>
        {resto}
      </p>
      {link && (
        <Link to={link.para} className="mt-1 inline-block font-medium text-marca-700 underline">
          {link.rotulo}
        </Link>
      )}
    </Aviso>
  )
}

/**
 * Repeats are dropped first because the text itself is the React key.
 */
export const Avisos = ({ avisos, periodo }: { avisos: readonly string[]; periodo?: Periodo }) => (
  <ListaDeAvisos aVista={AVISOS_A_VISTA}>
    {[...new Set(avisos)].map(texto => (
      <CaixaDoAviso key={texto} texto={texto} periodo={periodo} />
    ))}
  </ListaDeAvisos>
)
