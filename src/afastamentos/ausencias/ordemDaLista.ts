import { paraMs } from '@/data/calendario/fuso'
import type { Ocorrencia } from '../tipos'

// A que acabou de ser gravada ainda não tem a hora do servidor.
const criadaEm = ({ criadoEm }: Ocorrencia) => paraMs(criadoEm) ?? Number.MAX_SAFE_INTEGER

export const daMaisRecente = (a: Ocorrencia, b: Ocorrencia): number =>
  String(b.data).localeCompare(String(a.data)) || criadaEm(b) - criadaEm(a)
