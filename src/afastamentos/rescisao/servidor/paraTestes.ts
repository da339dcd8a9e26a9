import type { Banco } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fonteDaBase } from '@/data/base/fonte'
import { hoje } from '@/data/calendario/fuso'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { apurarAcerto, type EscolhasDoAcerto, entradaDoAcerto } from '../apurarAcerto'
import { calcularRescisao } from '../calcularRescisao'
import { noContratoDaSaida } from '../noContratoDaSaida'
import type { EntradaDaRescisao } from '../termo'
import { lerAcerto } from './lerAcerto'

let instante = Date.now()

export const congelarEntrada = (entrada: EntradaDaRescisao) =>
  termoDeRescisaoCongelado(calcularRescisao(entrada, fonteDaBase()), entrada, new Date(instante++).toISOString())!

/** O termo que a página mandaria agora; sem escolhas, o de uma dispensa em 20/10/2026. */
export async function congelarAcerto(banco: Banco, funcionarioId: string, parte: Partial<EscolhasDoAcerto> = {}) {
  const escolhas: EscolhasDoAcerto = { motivo: 'sem-justa-causa', desligamento: '2026-10-20', ...parte }
  const leitura = await lerAcerto(banco, `orgs/${AMBIENTE_DE_TESTE}`, funcionarioId, escolhas.desligamento)
  const saida = {
    func: noContratoDaSaida(leitura.registros.funcionarios[0]!, escolhas.desligamento),
    desligamento: escolhas.desligamento,
    hoje: hoje(),
  }
  return congelarEntrada(entradaDoAcerto(apurarAcerto(leitura, saida, fonteDaBase()), escolhas).entrada)
}
