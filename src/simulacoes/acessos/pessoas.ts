import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { listaDePapeisExtras } from '@/sessao/permissoes/papeis'
import type { Grupo, PapelBase, PerfilDeUsuario, Permissoes } from '@/sessao/tipos'
import type { Vida } from '../paraTestes'
import { limitesDe, type Registros } from './verdade'

const PAPEIS: readonly PapelBase[] = ['Admin', 'Admin', 'RH', 'Financeiro', 'Operacional']

/** Muda, a meio do que ela faz, o que uma pessoa que está dentro pode: o papel, os grupos e os limites. */
export function quemMudaDeDireitos({ casa, sorte }: Vida, registros: Registros) {
  const alguns = (colecao: string, chance: number): string[] => {
    const ids = [...registros.get(colecao)!.keys()]
    return sorte.chance(chance) ? Array.from({ length: sorte.inteiro(1, 3) }, () => sorte.um(ids)) : []
  }
  const permissoes = (): Permissoes => ({
    empresasPermitidas: alguns('empresas', 0.4).slice(0, 1),
    postosPermitidos: alguns('postos', 0.25),
    casasPermitidas: alguns('eventos_locais', 0.3),
    papeisExtras: sorte.chance(0.2) ? [sorte.um(listaDePapeisExtras).key] : [],
  })
  let vezes = 0

  return async (uid: string) => {
    vezes++
    const grupos: Grupo[] = Array.from({ length: sorte.chance(0.6) ? 0 : sorte.inteiro(1, 2) }, (_, i) => ({
      ...{ id: `grupo-${vezes}-${i}`, nome: `Grupo ${vezes}` },
      permissoes: permissoes(),
    }))
    for (const { id, ...grupo } of grupos) await casa.banco.gravar(`${casa.raiz}/grupos/${id}`, grupo)
    const perfil: PerfilDeUsuario = {
      ...{ uid, nome: `Pessoa ${vezes}`, role: sorte.um(PAPEIS), ativo: true },
      permissoes: { ...permissoes(), clientesPermitidos: alguns('clientes', 0.35) },
      ...(sorte.chance(0.5) && { permissoesModelo: 'soma' }),
      gruposIds: grupos.map(({ id }) => id),
      grupoId: grupos[0]?.id ?? null,
    }
    await casa.banco.gravar(`${casa.raiz}/usuarios/${uid}`, perfil)
    const conta = lerConta({ uid, email: null, anonima: false, marcas: {}, daEquipe: false })
    return {
      /** O que a página sabe de si. */
      ator: montarAtor({ conta, orgId: AMBIENTE_DE_TESTE, perfil, grupos }),
      limites: limitesDe(
        perfil,
        grupos.map(grupo => grupo.permissoes!),
      ),
    }
  }
}

export type Direitos = Awaited<ReturnType<ReturnType<typeof quemMudaDeDireitos>>>
