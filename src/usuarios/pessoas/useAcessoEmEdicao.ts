import { useMemo, useState } from 'react'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { useAuth } from '@/sessao/contexto'
import {
  ALCANCA_MAIS_QUE_VOCE,
  administraMaisDoQue,
  daMaisDoQueTem,
  perdeLimites,
  recusaDeSeLimitar,
} from '@/sessao/permissoes/alcance'
import { modulosPadraoDoPapel } from '@/sessao/permissoes/grupos'
import type { Grupo } from '@/sessao/tipos'
import { type Membro, trocarOPrincipal } from '../grupos/membros'
import { contribuicaoDoGrupo, grupoDaPessoa } from './contribuicao'
import { mudancaAoSomar, nadaMuda } from './modeloNovo'
import { abrirPessoa, mudarPessoa, pessoaParaGravar, type RascunhoDePessoa } from './rascunho'
import { resumoDoAcesso } from './resumo'
import type { Vinculos } from './vinculos'

const telasDoPapelOuMarcadas = (
  role: string,
  grupo: Pick<Grupo, 'permissoes'> | null,
  modulos: readonly string[],
): readonly string[] => [modulos, grupo?.permissoes?.modulos].find(m => m?.length) ?? modulosPadraoDoPapel(role)

/** O que se está a mudar no acesso de uma pessoa, e o que ela poderia fazer com isso. */
export function useAcessoEmEdicao(
  perfil: Membro,
  grupos: ReadonlyMap<string, Grupo>,
  { empresas, postos }: Pick<Vinculos, 'empresas' | 'postos'>,
) {
  const { ator } = useAuth()
  const { form: rascunho, mudar: setRascunho, salvo, difereDoSalvo, recomecar } = useRascunho(() => abrirPessoa(perfil))
  const { role, modulos, papeisExtras } = rascunho
  const jaSoma = perfil.permissoesModelo === 'soma'
  const [somaEscolhida, escolherSoma] = useState(() =>
    nadaMuda(mudancaAoSomar(perfil.permissoes, grupoDaPessoa(perfil, grupos), salvo.role)),
  )
  const modeloSoma = jaSoma || somaEscolhida
  const grupo = useMemo(
    () => grupoDaPessoa(trocarOPrincipal(perfil, rascunho.grupoId), grupos),
    [perfil, rascunho.grupoId, grupos],
  )
  const contribuicao = useMemo(
    () => (modeloSoma && grupo ? contribuicaoDoGrupo(grupo, role, papeisExtras) : null),
    [modeloSoma, grupo, role, papeisExtras],
  )
  // Bloquear, sem mudar mais nada, não dá acesso a ninguém.
  const soBloqueia = !rascunho.ativo && !difereDoSalvo({ ...rascunho, nome: salvo.nome, ativo: salvo.ativo })
  const depois = useMemo(
    () => ({ ...perfil, ...pessoaParaGravar(perfil, rascunho, { modeloSoma, contribuicao }) }),
    [perfil, rascunho, modeloSoma, contribuicao],
  )
  const semAlcance = useMemo(() => {
    const todos = [...grupos.values()]
    const daDemais =
      ator && (administraMaisDoQue(ator, perfil, todos) || (!soBloqueia && daMaisDoQueTem(ator, depois, todos)))
    return daDemais ? ALCANCA_MAIS_QUE_VOCE : recusaDeSeLimitar(ator, perfil, depois, todos)
  }, [ator, perfil, depois, soBloqueia, grupos])
  const resumo = useMemo(
    () =>
      resumoDoAcesso({
        role,
        proprias: rascunho,
        grupo,
        modeloSoma,
        nomeDaEmpresa: id => empresas.find(e => e.id === id)?.nome ?? id,
      }),
    [role, rascunho, grupo, modeloSoma, empresas],
  )
  return {
    rascunho,
    mudar: (mudanca: Partial<RascunhoDePessoa>) => setRascunho(atual => mudarPessoa(salvo, atual, mudanca, postos)),
    salvo,
    difereDoSalvo,
    recomecar,
    grupo,
    modeloSoma,
    somaEscolhida,
    escolherSoma,
    /** O que muda ao passar para o modelo em que o grupo soma; nulo em quem já está nele. */
    aoSomar: jaSoma ? null : mudancaAoSomar(rascunho, grupo, role),
    contribuicao,
    /** O que dizer quando ela tem, ou teria, mais do que pode dar quem a edita, ou quando este se limitaria a si. */
    semAlcance,
    /** Ao trocar de grupo, e não porque alguém os tirou aqui. */
    perdeOsLimites: () => rascunho.grupoId !== salvo.grupoId && perdeLimites(perfil, depois, [...grupos.values()]),
    resumo,
    telas: contribuicao ? [...contribuicao.modulos, ...modulos] : telasDoPapelOuMarcadas(role, grupo, modulos),
  }
}
