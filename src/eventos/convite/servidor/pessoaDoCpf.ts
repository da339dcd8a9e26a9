import type { Banco } from '@nuvem/servidor/banco'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import type { Descritor } from '@/data/rosto/descritor'
import { formatarCpf } from '@/data/texto/documento'
import { ehORostoDe, temRostoCadastrado } from '@/ponto/rosto/servidor/identificarRosto'

/** As fichas que valem; `cpf` só com algarismos: elas o guardam como alguém o digitou. */
async function fichasDoCpf(banco: Banco, orgId: string, cpf: string): Promise<Prestador[]> {
  const fichas = await banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['cpf', 'in', [cpf, formatarCpf(cpf)]]],
  })
  // Com duas fichas da mesma pessoa, a que responde é a que tem o rosto.
  return fichas.filter(p => !p.juntadaEm).sort((a, b) => Number(!!b.temBiometria) - Number(!!a.temBiometria))
}

interface PessoaDoCpf {
  ficha: Prestador
  /** A que responde, as repetidas e as que se juntaram a elas: o rosto pode estar em qualquer uma. */
  fichasDela: ReadonlySet<string>
  temRosto: boolean
}

/** Nula quando ninguém tem o CPF. */
export async function pessoaDoCpf(
  meios: Pick<Meios, 'banco'>,
  orgId: string,
  cpf: string,
): Promise<PessoaDoCpf | null> {
  const fichas = await fichasDoCpf(meios.banco, orgId, cpf)
  const [ficha] = fichas
  if (!ficha) return null
  const ids = fichas.map(({ id }) => id)
  const juntadas = await meios.banco.buscar<Prestador>(`orgs/${orgId}/prestadores`, {
    filtros: [['juntadaEm', 'in', ids]],
  })
  const fichasDela = new Set([...ids, ...juntadas.map(({ id }) => id)])
  return { ficha, fichasDela, temRosto: await temRostoCadastrado(meios, orgId, 'biometria_eventos', fichasDela) }
}

/** A pessoa do CPF, e se o rosto é o dela; nula quando ninguém o tem. */
export async function reconhecerPeloCpf(
  meios: Pick<Meios, 'banco'>,
  orgId: string,
  cpf: string,
  descriptor: Descritor,
): Promise<(PessoaDoCpf & { confere: boolean }) | null> {
  const pessoa = await pessoaDoCpf(meios, orgId, cpf)
  if (!pessoa) return null
  return { ...pessoa, confere: await ehORostoDe(meios, orgId, 'biometria_eventos', descriptor, pessoa.fichasDela) }
}
