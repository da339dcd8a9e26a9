import { Link } from 'react-router'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { linkDeCorrecao } from './linkDeCorrecao'

const PRIMEIRA_FRASE = /^(.+?(?:[.:](?= )|(?= — )|$))(.*)$/s
const AVISOS_A_VISTA = 6

interface Props {
  texto: string
  tamanho?: 'normal' | 'grande'
}

export function CaixaDoAviso({ texto, tamanho = 'normal' }: Props) {
  const [, frase, resto] = PRIMEIRA_FRASE.exec(texto) ?? []
  const link = linkDeCorrecao(texto)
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

export const Avisos = ({ avisos }: { avisos: readonly string[] }) => (
  <ListaDeAvisos aVista={AVISOS_A_VISTA}>
    {[...new Set(avisos)].map(texto => (
      <CaixaDoAviso key={texto} texto={texto} />
    ))}
  </ListaDeAvisos>
)
