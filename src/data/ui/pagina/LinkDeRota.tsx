import { Link, type LinkProps } from 'react-router'

const ESTILO = 'font-medium text-marca-700 underline-offset-2 hover:underline'

/** Link para uma tela do próprio sistema. Com `className`, a aparência é toda de quem usa. */
export const LinkDeRota = ({ className = ESTILO, ...resto }: LinkProps) => <Link className={className} {...resto} />
