import type { ContaDeQuemAge, LerDoAmbiente } from '@nuvem/servidor/salas'
import { type Ator, DOCUMENTO_DOS_PADROES, lerConta, montarAtor } from '../permissoes/ator'
import { idsDosGrupos, tabletLigado } from '../permissoes/perfil'
import type { Grupo, PerfilDeUsuario, PessoaDoPortal } from '../tipos'

const quemAutorizaTrocas = (ler: LerDoAmbiente): string[] =>
  [...ler('eventos_autorizadores_troca').values()].flatMap(({ pessoas }) =>
    (pessoas as { funcionarioId: string }[]).map(({ funcionarioId }) => funcionarioId),
  )

export function quemAge(deQuem: ContaDeQuemAge, orgId: string, ler: LerDoAmbiente): Ator {
  const conta = lerConta(deQuem)
  const documento = (caminho: string) => ler(caminho).values().next().value ?? null
  // Pedidos sempre, haja perfil ou não: um grupo ainda por ler pareceria um grupo sem restrições.
  const todosOsGrupos = ler('grupos')
  const padroesDasAcoes = documento(DOCUMENTO_DOS_PADROES)
  const guardado = documento(`usuarios/${conta.uid}`) as PerfilDeUsuario | null

  // Um tablet roubado não avisa que foi desligado: é o registro dele na central que lhe dá o perfil.
  const estaLigado = ({ dispositivoId }: PerfilDeUsuario) =>
    !!dispositivoId && tabletLigado(documento(`dispositivos/${dispositivoId}`))
  const perfil = deQuem.ativa && guardado && (guardado.role !== 'Dispositivo' || estaLigado(guardado)) ? guardado : null
  const grupos = idsDosGrupos(perfil).flatMap(id => {
    const dados = todosOsGrupos.get(id)
    return dados ? [{ ...dados, id } as Grupo] : []
  })
  const noPortal =
    conta.tipo === 'portal' && conta.funcionarioId
      ? (documento(`portal_pessoas/${conta.funcionarioId}`) as PessoaDoPortal | null)
      : null
  const ator = montarAtor({ conta, orgId, perfil, grupos, padroesDasAcoes, noPortal })
  if (ator.role !== 'Dispositivo' || perfil?.dispositivoTipo !== 'eventos') return ator
  return { ...ator, autorizamTrocas: quemAutorizaTrocas(ler) }
}
