/*
 * Builds the benefits section of a posto. The configured profiles are first resolved for the
 * current month, and that one list then serves the check of who lacks the requested profile, the
 * budget texts for the planned vacancies and the warnings. Pressing the button on a group stores
 * it in state, which opens the window for giving the profile with filters already set to that
 * posto and function.
 */
import { useState } from 'react'
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { Aviso, AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Lotacao, Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { podeDarPerfil } from '../darPerfil'
import { emPessoas } from '../grupo'
import { outrosBeneficiosDoOrcado, vtDoOrcado } from '../orcado'
import {
  type ForaDoPerfilDoPosto,
  linhaDoPostoNaData,
  linhasDoPerfilDoPosto,
  pessoasForaDoPerfilDoPosto,
  resumoDaRegraDeAusencia,
} from '../perfilDoPosto'
import { competenciaAtual, nomeDoPerfil, perfisNaCompetencia } from '../perfis'
import { useFichasAtivas } from '../useQuadroDosPerfis'
import { AplicarPerfilAoGrupo } from './AplicarPerfilAoGrupo'

/** Quem está fora do perfil que o posto pede, e quanto custam os benefícios das vagas previstas. */
export function BeneficiosDoPosto({ posto, lotacoes }: { posto: Posto; lotacoes: readonly Lotacao[] }) {
  const { ator } = useAuth()
  const { config, carregadoDoBanco } = useParametrosDP()
  const { fichas } = useFichasAtivas()
  // Holds the group whose button was pressed. The window is mounted only while this is set, so its
  // filters start afresh from the group at each opening.
  const [dando, setDando] = useState<ForaDoPerfilDoPosto | null>(null)
  // Waits for the stored parameters, so nothing is computed from a list that has not come from the
  // database. It must stay below the hooks, which have to run in the same order on each render.
  if (!carregadoDoBanco) return null

  const perfis = perfisNaCompetencia(config.perfis)
  const lotados = new Set(lotacoes.map(({ funcionarioId }) => funcionarioId))
  // Only active fichas are loaded, so a lotação whose employee is not among them drops out of the
  // team.
  const equipe = fichas.filter(({ id }) => lotados.has(id))
  // Shared by both budget calculations, so they pick the profile of a function by the same rule
  // and for today's date.
  const doPosto = (funcao: string) => linhaDoPostoNaData(perfis, posto, funcao, hoje())?.perfil
  const vagas = posto.previstos ?? []
  const outros = outrosBeneficiosDoOrcado(perfis, vagas, competenciaAtual(), doPosto)
  // A copy, because the next call receives this array to add its own warnings; its return value is
  // not used here.
  const avisos = [...outros.avisos]
  linhasDoPerfilDoPosto(posto.perfisDeBeneficio, avisos, perfis)
  const nasAusencias = resumoDaRegraDeAusencia(posto.descontoDoDiaPeloContrato)
  return (
    <section aria-label="Benefícios do posto" className="flex flex-col gap-2 border-t border-slate-200 pt-3">
      <h3 className="text-sm font-semibold text-slate-900">Benefícios</h3>
      {pessoasForaDoPerfilDoPosto(perfis, posto, equipe, hoje()).map(grupo => (
        <Aviso
          key={`${grupo.funcao}:${grupo.perfil.id}`}
          acoes={
            <Botao variante="escritorio" disabled={!podeDarPerfil(ator)} onClick={() => setDando(grupo)}>
              Dar a um grupo…
            </Botao>
          }
        >
          {emPessoas(grupo.pessoas)} sem o perfil "{nomeDoPerfil(grupo.perfil)}", que o posto pede para{' '}
          {grupo.funcao ?? 'todas as funções'}.
        </Aviso>
      ))}
      {avisos.map(aviso => (
        <AvisoEmLinha key={aviso}>{aviso}</AvisoEmLinha>
      ))}
      <NotaDoFormulario>{vtDoOrcado(perfis, vagas, doPosto).texto}</NotaDoFormulario>
      <NotaDoFormulario>{outros.texto}</NotaDoFormulario>
      {nasAusencias && <NotaDoFormulario>Nas ausências, pelo contrato — {nasAusencias}.</NotaDoFormulario>}
      {dando && (
        <AplicarPerfilAoGrupo
          perfil={dando.perfil}
          origem={{ origem: 'posto', postoId: posto.id }}
          filtrosIniciais={{ postoId: posto.id, funcao: normalizarNomeDeCargo(dando.funcao), perfilHoje: 'todos' }}
          aoFechar={() => setDando(null)}
        />
      )}
    </section>
  )
}
