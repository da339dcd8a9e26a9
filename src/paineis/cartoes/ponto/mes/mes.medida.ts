/*
 * Measures how the month's three calculations grow with company size, in two situations: opening a
 * panel from nothing and receiving one more punch in a panel already open. Each calculation has
 * its own contadorPorPessoa, which keeps results between calls. Companies of 5,000 and 500 people
 * go through the same steps, and the ratio between them is what gets reported.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import type { Batida } from '@/ponto/tipos'
import { contadorPorPessoa } from './contaPorPessoa'
import { contarFaltas, contarPendencias, contarVariaveis } from './contasDoMes'

/** Os três cartões de uma empresa; cada chamada é um painel que se abre, ou a batida seguinte no que já está aberto. */
async function empresaCom(quantas: number) {
  const acervo = await empresaGrande(quantas)
  const pessoas = acervo<Funcionario>('funcionarios')
  const postos = acervo<Posto>('postos')
  const config: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, ...acervo('config').find(({ id }) => id === 'dp') }
  const pontos = porPessoa(acervo<Batida>('pontos'))
  // The explicit -03:00 offset fixes agora to the same instant whatever the time zone of the
  // machine.
  const dados = {
    mes: DIA_DAS_MEDIDAS.slice(0, 7),
    hoje: DIA_DAS_MEDIDAS,
    agora: Date.parse(`${DIA_DAS_MEDIDAS}T23:00:00-03:00`),
    escalas: porPessoa(acervo<never>('escalas')),
    postos: mapaPorId(postos),
    contratosDoCliente: agruparPor(acervo<Contrato>('contratos'), ({ clienteId }) => clienteId),
    calendarios: calendariosDosPostos(postos, config),
    config,
    riscos: mapaPorId(acervo<never>('postos_risco')),
    diarias: new Map(),
    recorrentes: new Map(),
    baseLegal: fonteDaBase(),
    adicionaisDe: null,
    ponto: {
      pontos,
      ocorrencias: porPessoa(acervo<never>('ocorrencias')),
      ajustes: porPessoa(acervo<never>('frequencia_ajustes')),
      ferias: porPessoa(acervo<never>('ferias')),
    },
  }
  // Punches and assignments are taken out because they are compared person by person in registros;
  // left in deTodas, one new punch would recount everyone.
  const { ponto, escalas, ...deTodas } = dados

  // New counters have no memory, so the first call counts all the people and later calls only
  // those who changed.
  function abrir() {
    const contadores = [contarPendencias, contarFaltas, contarVariaveis].map(contarCom => ({
      contarCom,
      contador: contadorPorPessoa<Funcionario, unknown>(),
    }))
    return async (batidas: ReadonlyMap<string, readonly Batida[]> = pontos) => {
      const registros = [batidas, ponto.ocorrencias, ponto.ajustes, ponto.ferias, escalas]
      for (const { contarCom, contador } of contadores) {
        // Rebuilt on each call so that the calculation reads the new punches and not those of the
        // previous call.
        const contar = contarCom({ ...dados, ponto: { ...ponto, pontos: batidas } })
        await contador({ pessoas, registros, deTodas: Object.values(deTodas), contar })
      }
    }
  }
  const aberto = abrir()
  await aberto()
  const [alguem, dela] = [...pontos].find(([, batidas]) => batidas.length > 40)!
  // The copies are made beforehand, so the time to copy the map stays out of the measure. Each one
  // ends that person's list with a new object, so going from one copy to the next still counts as
  // a change for exactly one person.
  const copias = Array.from({ length: 40 }, () => new Map(pontos).set(alguem, [...dela, { ...dela.at(-1)! }]))
  let vez = 0
  return { abrir: () => abrir()(), bater: () => aberto(copias[vez++ % copias.length]!) }
}

/**
 * Ten times the people against a limite of 12 leaves opening roughly proportional to size, while 2
 * for a punch asks that its cost hardly depend on it.
 */
export const medir: Medir = async () => {
  const grande = await empresaCom(5_000)
  const pequena = await empresaCom(500)
  return [
    {
      nome: 'os três cartões do mês: 5.000 pessoas ÷ 500',
      valor: await comparar(3, grande.abrir, pequena.abrir),
      limite: 12,
    },
    {
      nome: 'uma batida nova neles: 5.000 pessoas ÷ 500',
      valor: await comparar(25, grande.bater, pequena.bater),
      limite: 2,
    },
  ]
}
