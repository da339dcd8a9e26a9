import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Banco } from '@nuvem/servidor/banco'
import type { Busca } from '@/ponto/frequencia/batidasReunidas'
import { buscasDoDecimo, type RegistrosDoDecimo } from '../apuracao'

export async function lerTudo<T>(banco: Banco, ambiente: string, { colecao, filtros }: Busca): Promise<T[]> {
  const achados: T[] = []
  for await (const pagina of banco.paginas<T>(caminhoDaColecao(ambiente, colecao), { filtros })) achados.push(...pagina)
  return achados
}

export async function lerRegistrosDoDecimo(banco: Banco, ambiente: string, ano: number, pessoas?: string[]) {
  const listas: Record<string, unknown[]> = { biblioteca: await banco.buscar('convencoes') }
  for (const [nome, busca] of Object.entries(buscasDoDecimo(ano, pessoas)))
    listas[nome] = await lerTudo(banco, ambiente, busca)
  return listas as unknown as RegistrosDoDecimo
}
