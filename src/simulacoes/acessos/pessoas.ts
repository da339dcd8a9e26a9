import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { listaDePapeisExtras } from '@/sessao/permissoes/papeis'
import type { Grupo, PapelBase, PerfilDeUsuario, Permissoes } from '@/sessao/tipos'
import type { Vida } from '../paraTestes'
import { limitesDe, papeisDe, type Registros } from './verdade'

const PAPEIS: readonly PapelBase[] = [
  ...(['Admin', 'Admin', 'RH', 'RH', 'Financeiro', 'Financeiro', 'Operacional', 'Operacional'] as const),
  ...(['Cliente', 'Colaborador', 'Dispositivo'] as const),
]

/** Muda, a meio do que ela faz, o que uma pessoa que está dentro pode: o papel, os grupos e os limites. */
export function quemMudaDeDireitos({ casa, sorte }: Vida, registros: Registros) {
  const umDe = (colecao: string) => sorte.um([...registros.get(colecao)!.keys()])
  const alguns = (colecao: string, chance: number): string[] =>
    sorte.chance(chance) ? Array.from({ length: sorte.inteiro(1, 3) }, () => umDe(colecao)) : []
  const permissoes = (): Permissoes => ({
    empresasPermitidas: alguns('empresas', 0.4).slice(0, 1),
    postosPermitidos: alguns('postos', 0.25),
    casasPermitidas: alguns('eventos_locais', 0.3),
    papeisExtras: sorte.chance(0.2) ? [sorte.um(listaDePapeisExtras).key] : [],
  })
  /** O que se desligou na central já não é de ninguém, e a página dele diz isso. */
  const umTablet = () =>
    sorte.um([...registros.get('dispositivos')!.values()].filter(({ ativo }) => ativo !== false)).id
  let vezes = 0

  return async (uid: string) => {
    vezes++
    const grupos: Grupo[] = Array.from({ length: sorte.chance(0.6) ? 0 : sorte.inteiro(1, 2) }, (_, i) => ({
      ...{ id: `grupo-${vezes}-${i}`, nome: `Grupo ${vezes}` },
      permissoes: permissoes(),
    }))
    for (const { id, ...grupo } of grupos) await casa.banco.gravar(`${casa.raiz}/grupos/${id}`, grupo)
    const role = sorte.um(PAPEIS)
    const perfil: PerfilDeUsuario = {
      ...{ uid, nome: `Pessoa ${vezes}`, role, ativo: true },
      ...(role === 'Cliente' && { clienteId: umDe('clientes') }),
      ...(role === 'Colaborador' && { funcionarioId: umDe('funcionarios') }),
      ...(role === 'Dispositivo' && {
        dispositivoId: umTablet(),
        ...(sorte.chance(0.5)
          ? { dispositivoTipo: 'eventos', eventoLocalId: umDe('eventos_locais') }
          : { dispositivoTipo: 'ponto' }),
      }),
      permissoes: { ...permissoes(), clientesPermitidos: alguns('clientes', 0.35) },
      ...(sorte.chance(0.5) && { permissoesModelo: 'soma' }),
      gruposIds: grupos.map(({ id }) => id),
      grupoId: grupos[0]?.id ?? null,
    }
    await casa.banco.gravar(`${casa.raiz}/usuarios/${uid}`, perfil)
    const dosGrupos = grupos.map(grupo => grupo.permissoes!)
    const conta = lerConta({ uid, email: null, anonima: false, marcas: {}, daEquipe: false })
    return {
      /** O que a página sabe de si. */
      ator: montarAtor({ conta, orgId: AMBIENTE_DE_TESTE, perfil, grupos }),
      perfil,
      limites: limitesDe(perfil, dosGrupos),
      papeis: papeisDe(perfil, dosGrupos),
    }
  }
}

export type Direitos = Awaited<ReturnType<ReturnType<typeof quemMudaDeDireitos>>>
