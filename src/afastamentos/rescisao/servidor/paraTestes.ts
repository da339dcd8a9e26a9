/*
 * Builds, for tests, the frozen statement that confirming a termination takes as input. The
 * records are read, the settlement is worked out, the choices turn it into a calculation input,
 * and the calculated result is frozen. Tests can also enter halfway, with an input of their own or
 * just the settlement.
 */
import type { Banco } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { leitorDaRaiz } from '@/data/servidor/leitorDoAmbiente'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { noContratoDaSaida } from '@/folha/rescisao/noContratoDaSaida'
import type { EntradaDaRescisao } from '@/folha/rescisao/termo'
import { apurarAcerto, type EscolhasDoAcerto, entradaDoAcerto, periodoDepoisDaSaida } from '../apurarAcerto'
import { calcularRescisao } from '../calcularRescisao'
import { lerAcerto, lerPontoDaPessoa } from './lerAcerto'

/**
 * Goes up by 1 ms per frozen statement, so two frozen within the same millisecond still carry
 * different times.
 */
let instante = Date.now()

export const congelarEntrada = (entrada: EntradaDaRescisao) =>
  termoDeRescisaoCongelado(calcularRescisao(entrada, fonteDaBase()), entrada, new Date(instante++).toISOString())!

export async function apurarDeTeste(banco: Banco, funcionarioId: string, desligamento: Dia, baseLegal = fonteDaBase()) {
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`
  const leitura = await lerAcerto(banco, raiz, funcionarioId, desligamento)
  const depois = periodoDepoisDaSaida(desligamento, hoje())
  // Must be set before apurarAcerto runs, which takes the time records after the exit from this
  // same object.
  leitura.pontoDepois = await lerPontoDaPessoa(leitorDaRaiz(banco, raiz), depois, funcionarioId)
  const func = noContratoDaSaida(leitura.registros.funcionarios[0]!, desligamento)
  return apurarAcerto(leitura, { func, desligamento, hoje: hoje() }, baseLegal)
}

/** O termo que a página mandaria agora; sem escolhas, o de uma dispensa em 20/10/2026. */
export async function congelarAcerto(banco: Banco, funcionarioId: string, parte: Partial<EscolhasDoAcerto> = {}) {
  // `parte` is spread last, so a caller's reason or day replaces the default.
  const escolhas: EscolhasDoAcerto = { motivo: 'sem-justa-causa', desligamento: '2026-10-20', ...parte }
  const acerto = await apurarDeTeste(banco, funcionarioId, escolhas.desligamento)
  return congelarEntrada(entradaDoAcerto(acerto, escolhas).entrada)
}
