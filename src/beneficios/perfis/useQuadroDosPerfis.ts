/*
 * Gathers the records, posts and convention rules that the profile screens need and derives from
 * them the coverage by function, the PAT divergences and the candidates for a profile. The hooks
 * read live collections and leave the calculations to plain functions, wrapped in useMemo because
 * they go through all the people. Coverage follows the profiles passed in, which may be under
 * edit, while divergences use those in config. useCandidatosAoPerfil builds on useFichasAtivas, so
 * both work on the same set of people.
 */
import { useMemo } from 'react'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { lotacaoAtivaPorPessoa, postosDasPessoas } from '@/escalas/jornada/lotacao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { camadasDaPessoa } from '../compraDeBeneficio'
import type { PerfilBeneficio } from '../tipos'
import { useReguaSindical } from '../useReguaSindical'
import { coberturaDasFuncoes, convencaoDaFuncao, divergenciasNoPat, valesDasPoliticas } from './cobertura'
import { candidatosAoPerfil } from './grupo'
import { competenciaAtual } from './perfis'

/** Quem pode ter um perfil: os empregados que não saíram. */
export function useFichasAtivas() {
  const { data, carregando: lendo, erro, semAcesso } = useCollection('funcionarios')
  // The memo also keeps the array's identity stable, which the calculations that depend on fichas
  // need to avoid running on every render.
  const fichas = useMemo(() => data.filter(ficha => estaAtiva(ficha) && naoEhFreelancer(ficha)), [data])
  return {
    fichas,
    carregando: lendo,
    erro: semAcesso || (erro && mensagemDeErro(erro, 'procurar quem está sem perfil')),
  }
}

/** Só se refaz quando muda que perfil serve a que função: digitar um nome ou um valor não passa pelas pessoas. */
export function useCobertura(perfis: readonly PerfilBeneficio[], fichas: Funcionario[], config: ParametrosDoDp) {
  // The links become text so that useMemo compares them by content: a new perfis array with the
  // same ids, cargos and arquivado gives an equal string. The name is left blank on purpose, so
  // the result must be matched back to the real profile by id.
  const ligacoes = JSON.stringify(perfis.map(({ id, cargos, arquivado }) => ({ id, nome: '', cargos, arquivado })))
  return useMemo(
    () =>
      coberturaDasFuncoes({
        perfis: JSON.parse(ligacoes),
        cargos: config.cargos,
        fichas,
        convencaoDe: funcao => convencaoDaFuncao(funcao, config, hoje()),
      }),
    [ligacoes, fichas, config],
  )
}

/** Pelo que está salvo. */
export function useDivergenciasNoPat(fichas: Funcionario[], config: ParametrosDoDp) {
  const escalas = useCollection('escalas')
  const postos = useCollection('postos')
  const { regua, carregando } = useReguaSindical(config)
  // Both collections and the regua must have arrived without error, since a missing post could
  // make a covered person look uncovered.
  const pronto = !carregando && [escalas, postos].every(({ carregando: lendo, erro }) => !lendo && !erro)
  return useMemo(() => {
    // An empty list can therefore mean "not known yet" as well as "no divergence".
    if (!pronto) return []
    // The maps are built once here because the callback below may look up a post for many people.
    const [lotacoes, porId, competencia] = [
      lotacaoAtivaPorPessoa(escalas.data),
      mapaPorId(postos.data),
      competenciaAtual(),
    ]
    return divergenciasNoPat({
      fichas,
      competencia,
      perfis: config.perfis,
      patPorEmpresa: config.patPorEmpresa,
      cobertoPelaConvencao(ficha, vale) {
        // Goes from the person to the active allocation and then to its post. If either is
        // missing, posto is null and the layers are still computed.
        const posto = porId.get(lotacoes.get(ficha.id)?.postoId ?? '') ?? null
        const { politica } = camadasDaPessoa(ficha, config, { competencia, posto, regua })
        return valesDasPoliticas(politica.usadas).includes(vale)
      },
    })
  }, [pronto, fichas, config, regua, escalas.data, postos.data])
}

export function useCandidatosAoPerfil() {
  const { fichas, carregando: lendo, erro } = useFichasAtivas()
  const escalas = useCollection('escalas')
  const postos = useCollection('postos')
  const clientes = useCollection('clientes')
  // clientes goes in empty because its data is not a dependency here: the collection is returned
  // separately, and its loading or failure does not hold back the candidates.
  const candidatos = useMemo(
    () => candidatosAoPerfil(fichas, postosDasPessoas({ escalas: escalas.data, postos: postos.data, clientes: [] })),
    [fichas, escalas.data, postos.data],
  )
  // Only the first failure is reported, and an error from the people's records comes before both.
  const falha = escalas.erro ?? postos.erro
  return {
    candidatos,
    postos: postos.data,
    clientes: clientes.data,
    carregando: lendo || escalas.carregando || postos.carregando,
    erro: erro || (falha && mensagemDeErro(falha, 'ler os postos de cada pessoa')),
  }
}
