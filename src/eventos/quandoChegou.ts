import { paraMs } from '@/data/calendario/fuso'
import type { PresencaDeEvento } from './tiposDaNoite'

/** Se só se soube dela depois de um papel da noite se fechar, ou de a casa o assinar: ele não a conta. */
export const chegouDepoisDe = (
  { criadoEm, lancadaEm }: Pick<PresencaDeEvento, 'criadoEm' | 'lancadaEm'>,
  em: string | null | undefined,
): boolean => !!em && (paraMs(criadoEm ?? lancadaEm) ?? 0) > Date.parse(em)
