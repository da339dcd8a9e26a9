/*
 * One row of the API key list: name, prefix, dates, and what can still be done with the key. The
 * row changes nothing itself; a confirmed revocation goes up through aoRevogar.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { Selo } from '@/data/ui/avisos/Selo'
import type { ChaveDeApi } from '../contratos'
import { ConfirmarAqui } from './ConfirmarAqui'

interface Props {
  chave: ChaveDeApi
  ocupado: boolean
  aoRevogar: () => void
}

/**
 * revogadaEm decides the right-hand side: once it has a date, the badge takes the place of the
 * button and the key can't be revoked twice from here. Without ultimoUsoEm the row says "Nunca
 * usada".
 */
export const LinhaDaChaveDeApi = ({ chave, ocupado, aoRevogar }: Props) => {
  const { nome, prefixo, criadaEm, ultimoUsoEm, revogadaEm } = chave
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3">
      <div className="min-w-0 flex-1 basis-64">
        <p className="font-medium break-words text-slate-900">
          {nome} <code className="font-mono text-sm text-slate-600">{prefixo}…</code>
        </p>
        <p className="text-sm text-slate-600">
          {`Criada em ${dataHoraBr(criadaEm)} · ${ultimoUsoEm ? `Último uso: ${dataHoraBr(ultimoUsoEm)}` : 'Nunca usada'}`}
        </p>
      </div>
      {revogadaEm ? (
        <Selo>{`Revogada em ${dataHoraBr(revogadaEm)}`}</Selo>
      ) : (
        <ConfirmarAqui rotulo="Revogar" ocupado={ocupado} aoConfirmar={aoRevogar}>
          O sistema que usa esta chave para na hora.
        </ConfirmarAqui>
      )}
    </li>
  )
}
