/*
 * Writes and reads the link to the time mirror page with the same checks both ways: an invalid
 * month or person is left out of the link and read back as null.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'

const ehPessoa = (id: unknown): id is string => typeof id === 'string' && /^[\w-]{1,200}$/.test(id)

export function linkDoEspelhoDePonto(pessoa?: string | null, mes?: string | null): string {
  // Spreading false adds nothing, so a value that fails its check leaves no empty parameter.
  const busca = String(new URLSearchParams({ ...(ehMes(mes) && { mes }), ...(ehPessoa(pessoa) && { pessoa }) }))
  return `/app/espelho-ponto${busca && `?${busca}`}`
}

export function lerLinkDoEspelhoDePonto(busca: string): { mes: Mes | null; pessoa: string | null } {
  const parametros = new URLSearchParams(busca)
  const mes = parametros.get('mes')
  const pessoa = parametros.get('pessoa')
  return { mes: ehMes(mes) ? mes : null, pessoa: ehPessoa(pessoa) ? pessoa : null }
}
