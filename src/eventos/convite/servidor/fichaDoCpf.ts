import type { Banco } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import type { Descritor } from '@/data/rosto/descritor'
import { formatarCpf } from '@/data/texto/documento'
import { ehORostoDe } from '@/ponto/rosto/servidor/identificarRosto'

/** As fichas que valem; `cpf` só com algarismos: elas o guardam como alguém o digitou. */
async function fichasDoCpf(banco: Banco, orgId: string, cpf: string): Promise<Prestador[]> {
  const fichas = await banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]],
  })
  // Com duas fichas da mesma pessoa, a que responde é a que tem o rosto.
  return fichas.filter(p => !p.juntadaEm).sort((a, b) => Number(!!b.temBiometria) - Number(!!a.temBiometria))
}

export const fichaDoCpf = async (banco: Banco, orgId: string, cpf: string): Promise<Prestador | undefined> =>
  (await fichasDoCpf(banco, orgId, cpf))[0]

/** A ficha do CPF, e se o rosto é o dela; nula quando ninguém o tem. */
export async function reconhecerPeloCpf(
  meios: Pick<Meios, 'banco'>,
  orgId: string,
  cpf: string,
  descriptor: Descritor,
): Promise<{ ficha: Prestador; confere: boolean } | null> {
  const fichas = await fichasDoCpf(meios.banco, orgId, cpf)
  const [ficha] = fichas
  if (!ficha) return null
  const ids = fichas.map(({ id }) => id)
  const juntadas = await meios.banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['juntadaEm', 'in', ids]],
  })
  const dela = new Set([...ids, ...juntadas.map(({ id }) => id)])
  return { ficha, confere: await ehORostoDe(meios, orgId, 'biometria_eventos', descriptor, dela) }
}
