import { Link, type LinkProps } from 'react-router'

// No telefone, o dedo acerta também um pouco acima e abaixo do texto; mais do que isto tomaria o link da linha vizinha.
const ESTILO =
  'relative font-medium text-marca-700 underline-offset-2 hover:underline ' +
  'pointer-coarse:after:absolute pointer-coarse:after:inset-x-0 pointer-coarse:after:-inset-y-1.5'

/** Link para uma tela do próprio sistema. Com `className`, a aparência é toda de quem usa. */
export const LinkDeRota = ({ className = ESTILO, ...resto }: LinkProps) => <Link className={className} {...resto} />
