/*
 * Joins employee records, shifts, posts, clients and companies into what a text can quote about a
 * person. The collections are indexed by id, the posts are taken as they stand today and each
 * person's main posting is worked out from them. `valoresDe` then looks up the record, company and
 * posting of one recipient and hands them to the formatter. Callers should wait for the joined
 * loading state, since lookups made before it see partial data.
 */
import { useCallback, useMemo } from 'react'
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { todosNaData } from '@/data/passado/passado'
import { lotacaoPrincipalDasPessoas } from '@/escalas/jornada/lotacao'
import type { PessoaDoEnvio } from '../tipos'
import { type ValoresDaPessoa, valoresDaPessoa } from './camposDaFicha'

type QuemRecebe = Pick<PessoaDoEnvio, 'nome' | 'cpf' | 'funcionarioId'>

/** O cadastro de onde saem os dados que um texto cita; sem estar `ativo`, nada se lê. */
export function useBaseDaFicha(ativo: boolean) {
  // The argument changes with `ativo`, not the call: React needs the hooks to run in the same
  // order on every render.
  const fichas = useCollection(ativo ? 'funcionarios' : semColecao)
  const escalas = useCollection(ativo ? 'escalas' : semColecao)
  const postos = useCollection(ativo ? 'postos' : semColecao)
  const clientes = useCollection(ativo ? 'clientes' : semColecao)
  const empresas = useCollection(ativo ? 'empresas' : semColecao)

  const fichaPorId = useMemo(() => mapaPorId(fichas.data), [fichas.data])
  const empresaPorId = useMemo(() => mapaPorId(empresas.data), [empresas.data])
  const empresasAtivas = useMemo(() => empresas.data.filter(({ ativo }) => ativo !== false), [empresas.data])
  const lotacoes = useMemo(
    () =>
      lotacaoPrincipalDasPessoas({
        escalas: escalas.data,
        postos: todosNaData(postos.data, hoje()),
        clientes: clientes.data,
      }),
    [escalas.data, postos.data, clientes.data],
  )
  /** A em que a pessoa está hoje: uma transferência marca-se antes do dia. Sem nenhuma na ficha, só pode ser a única. */
  const empresaDaFicha = useCallback(
    (funcionarioId: string | null | undefined): Empresa | undefined => {
      const ficha = fichaPorId.get(funcionarioId ?? '')
      const empresaId = ficha && empresaNoDia(ficha, hoje())
      // A written company that is not found gives undefined; it does not fall through to the
      // single active one.
      if (empresaId) return empresaPorId.get(empresaId)
      // With two or more active companies there is no way to choose, so the answer is undefined,
      // as it is for someone without a record.
      return ficha && empresasAtivas.length === 1 ? empresasAtivas[0] : undefined
    },
    [fichaPorId, empresaPorId, empresasAtivas],
  )
  const valoresDe = useMemo(
    () =>
      ({ nome, cpf, funcionarioId }: QuemRecebe, empresaId = ''): ValoresDaPessoa => {
        const ficha = fichaPorId.get(funcionarioId ?? '')
        // A company chosen by the caller overrides the one from the record, and also serves a
        // recipient who has no record.
        const empresa = empresaId ? empresaPorId.get(empresaId) : empresaDaFicha(funcionarioId)
        return valoresDaPessoa({ nome, cpf, ficha, empresa, lotacao: lotacoes.get(ficha?.id ?? '') })
      },
    [fichaPorId, empresaPorId, empresaDaFicha, lotacoes],
  )
  // The loading state covers all five reads, but `semAcesso` speaks for the employee records alone
  // and comes after the spread, so it prevails over a key of the same name.
  return {
    fichas: fichas.data,
    escalas: escalas.data,
    postos: postos.data,
    clientes: clientes.data,
    empresas: empresas.data,
    empresasAtivas,
    fichaPorId,
    empresaDaFicha,
    valoresDe,
    ...juntarLeituras(fichas, escalas, postos, clientes, empresas),
    /** A frase a mostrar a quem não recebe as fichas. */
    semAcesso: fichas.semAcesso,
  }
}
