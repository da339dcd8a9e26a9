import { lerDocumento } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import type { Fatura } from '../../tipos'
import { pagadorPelosCadastros, sugerirCobrancas } from './juntar'
import { COBRANCA_SUMIU, type CobrancaAgrupada } from './tipos'

export const acaoDaCobrancaAgrupada = noServidor<typeof import('../servidor/acaoDaCobrancaAgrupada.funcao')>(
  'acaoDaCobrancaAgrupada',
  { refaz: 'caminhos' },
)

async function lerPorIds<T>(colecao: string, ids: readonly string[]): Promise<T[]> {
  const lidos = await Promise.all(ids.map(id => lerDocumento(docDoAmbiente(colecao, id))))
  return lidos.flatMap((lido, i) => (lido.exists() ? [{ ...lido.data(), id: ids[i] } as T] : []))
}

export async function lerCobrancaAgrupada(id: string) {
  const [cobranca] = await lerPorIds<CobrancaAgrupada>('cobrancas_agrupadas', [id])
  if (!cobranca) throw new Error(COBRANCA_SUMIU)
  return { cobranca, faturas: mapaPorId(await lerPorIds<Fatura>('faturas', cobranca.faturaIds)) }
}

/** Uma cobrança para cada pagador, empresa e vencimento que tenha mais de uma dessas faturas. */
export async function juntarFaturas(faturaIds: readonly string[]) {
  const [faturas, contratos, clientes] = await Promise.all([
    lerPorIds<Fatura>('faturas', faturaIds),
    lerUmaVez('contratos'),
    lerUmaVez('clientes'),
  ])
  const { grupos } = sugerirCobrancas(faturas, pagadorPelosCadastros(contratos, clientes))
  const criadas: { id: string; numero: string; faturaIds: string[] }[] = []
  const falhas: { faturaIds: string[]; motivo: string }[] = []
  for (const { faturaIds } of grupos)
    await acaoDaCobrancaAgrupada({ acao: 'criar', faturaIds }).then(
      criada => criadas.push({ ...criada, faturaIds }),
      erro => falhas.push({ faturaIds, motivo: mensagemDeErroDaFatura(erro, 'juntar as faturas') }),
    )
  return { criadas, falhas, ficamSeparadas: faturaIds.length - criadas.flatMap(criada => criada.faturaIds).length }
}
