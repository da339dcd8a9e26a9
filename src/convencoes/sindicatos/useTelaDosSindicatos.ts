/*
 * Gathers the parameters, the library of conventions, six collections and the signed-in actor into
 * one object for a screen. The reads are first reduced to one error and one readiness flag, and
 * the last memo builds the object only once both allow it, indexing posts and assignments on the
 * way. Permissions depend on the actor alone, so they are returned even while the object is null.
 */
import { useMemo } from 'react'
import { type ParametrosDaTela, useParametrosDP } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { limitesDe, veTodosOsLocais } from '@/sessao/permissoes/limites'
import { cuidaDosSindicatos } from '../regua/regrasDeGravacao'
import type { Cadastros } from './cadastros'

export interface TelaDosSindicatos extends Cadastros, Pick<ParametrosDaTela, 'salvar'> {
  /**
   * `decidirPeloQuadro` pede todos os postos: sem o posto de alguém, a régua daria outra convenção. `verTodos` pede também as
   * pessoas de todas as empresas.
   */
  pode: Record<'editar' | 'mudarParametros' | 'decidirPeloQuadro' | 'verTodos', boolean>
}

/** A tela é nula enquanto faltar alguma leitura: com metade dos cadastros, nada se conclui nem se grava. */
export function useTelaDosSindicatos() {
  const { ator } = useAuth()
  const { config, salvar, ...parametros } = useParametrosDP()
  const { convencoes, ...biblioteca } = useConvencoes()
  const sindicatos = useColecaoConferida('sindicatos')
  const instrumentos = useColecaoConferida('instrumentos')
  const empresas = useColecaoConferida('empresas')
  const pessoas = useColecaoConferida('funcionarios')
  const postos = useColecaoConferida('postos')
  const lotacoes = useColecaoConferida('escalas')

  const leituras = [sindicatos, instrumentos, empresas, pessoas, postos, lotacoes]
  // An entry is falsy when its read is fine; a `semAcesso` value takes precedence over the message
  // of an ordinary error.
  const falhas = leituras.map(
    ({ erro: falha, semAcesso }) => semAcesso || (falha && mensagemDeErro(falha, 'ler os cadastros')),
  )
  // One error at most comes out: collections come first, in the order of `leituras`, then
  // parameters, then the library.
  const erro = [...falhas, parametros.erro, biblioteca.erro].find(Boolean) ?? null
  const pronta =
    !erro && !parametros.carregando && !biblioteca.carregando && !leituras.some(({ carregando }) => carregando)
  const hoje = diaDeHoje()

  // `editar` already implies an actor, so the two flags built on it can use `ator` without another
  // null check. `verTodos` does not depend on `editar`: someone who sees all places but has one
  // company in their limits gets false here, and may still get `decidirPeloQuadro`.
  const pode = useMemo(() => {
    const editar = ator !== null && cuidaDosSindicatos(ator)
    return {
      editar,
      mudarParametros: editar && atorPode(ator, 'dpParametros'),
      decidirPeloQuadro: editar && veTodosOsLocais(ator),
      verTodos: ator !== null && veTodosOsLocais(ator) && !limitesDe(ator).empresas.length,
    }
  }, [ator])
  // The dependencies name the `data` of each read, so a change in its other fields rebuilds
  // nothing unless it flips `pronta`.
  const tela = useMemo<TelaDosSindicatos | null>(
    () =>
      pronta
        ? {
            hoje,
            config,
            salvar,
            convencoes,
            pode,
            regua: { sindicatos: sindicatos.data, instrumentos: instrumentos.data },
            empresas: empresas.data,
            pessoas: pessoas.data,
            postos: mapaPorId(postos.data),
            lotacoes: lotacaoAtivaPorPessoa(lotacoes.data),
            todasAsLotacoes: agruparPor(lotacoes.data, ({ funcionarioId }) => funcionarioId),
          }
        : null,
    [
      pronta,
      hoje,
      config,
      salvar,
      convencoes,
      pode,
      sindicatos.data,
      instrumentos.data,
      empresas.data,
      pessoas.data,
      postos.data,
      lotacoes.data,
    ],
  )
  return { tela, erro, pode }
}
