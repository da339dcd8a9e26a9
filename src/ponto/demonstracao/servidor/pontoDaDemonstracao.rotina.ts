/*
 * Every fifteen minutes, extends the example company's punches up to the present. It reads the
 * collections batidasQueFaltam needs into memory, finds the latest example punch, asks for what
 * came after it, has comAsProvasDosAparelhos complete the result and stores it in batches.
 */
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Banco } from '@nuvem/servidor/banco'
import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { diaNoFuso, paraISO } from '@/data/calendario/fuso'
import type { Acervo } from '@/data/demonstracao/partes'
import { AMBIENTE_DE_DEMONSTRACAO } from '@/data/demonstracao/quemEntra'
import { fatiar } from '@/data/empresa/fatiar'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { lerAusencias } from '@/escalas/agenda/servidor/lerAusencias'
import { comAsProvasDosAparelhos } from '../../bater/demonstracao/provas'
import type { Ponto } from '../../tipos'
import { batidasQueFaltam } from '../frequencia'

const RAIZ = `orgs/${AMBIENTE_DE_DEMONSTRACAO}`
const UM_DIA_MS = 24 * 3_600_000
/** Depois de uma parada mais longa, o que ficou para trás fica vazio. */
const DIAS_A_RECUPERAR = 3
const POR_COMMIT = 500
const AGORA = new MarcaDeEscrita({ $m: 'hora' })

async function lerAcervo(banco: Banco, desde: number, agora: number): Promise<Acervo> {
  const ler = leitorDoAmbiente(banco, AMBIENTE_DE_DEMONSTRACAO)
  // Starts one day early, as batidasQueFaltam does, so that night shifts begun the day before are
  // included.
  const periodo = { de: somarDias(diaNoFuso(desde), -1), ate: diaNoFuso(agora) }
  const [funcionarios, escalas, turnos, postos, clientes, dispositivos, config, pontos, ausencias] = await Promise.all([
    ler('funcionarios'),
    ler('escalas'),
    ler('turnos', ['data', '>=', periodo.de], ['data', '<=', periodo.ate]),
    ler('postos'),
    ler('clientes'),
    ler('dispositivos'),
    banco.ler<object>(`${RAIZ}/config/dp`),
    // O turno da noite em que caiu o primeiro instante começou na véspera.
    ler('pontos', ['data', '>=', paraISO(desde - 2 * UM_DIA_MS)]),
    lerAusencias(ler, periodo),
  ])
  // The keys are the names callers ask for. A collection not listed here comes back undefined, so
  // a new acervo call in batidasQueFaltam also needs its reading added.
  const lidos: Record<string, readonly object[]> = {
    funcionarios,
    escalas,
    turnos,
    postos,
    clientes,
    dispositivos,
    config: config ? [{ ...config, id: 'dp' }] : [],
    pontos,
    ...ausencias,
  }
  return <T extends { id: string }>(colecao: string) => lidos[colecao] as T[]
}

/** A empresa de exemplo continua a trabalhar: sem isto, quem voltasse no dia seguinte veria que ninguém veio. */
export default rotina({
  quando: '*/15 * * * *',
  async executar({ banco: comGatilhos, ajustes }) {
    // Nenhum aviso sai por causa de um exemplo.
    const banco = comGatilhos.semGatilhos()
    if (!ajustes.demonstracao || !(await banco.ler(RAIZ))) return
    const agora = Date.now()
    const haDias = agora - DIAS_A_RECUPERAR * UM_DIA_MS
    const acervo = await lerAcervo(banco, haDias, agora)
    // A visitor's own punch must not move the starting point, so only marked ones count.
    const deExemplo = acervo<Ponto & { demo?: boolean }>('pontos').filter(({ demo }) => demo)
    // Never goes back beyond three days: if the last example is five days old, or there is none,
    // the start is haDias.
    const ultima = deExemplo.reduce((maior, { data }) => Math.max(maior, Date.parse(data)), haDias)

    // Finds the highest nsr stored for the device, or 0 if it has no punches yet.
    const ultimoNsrDe = async (dispositivoId: string) => {
      const [batida] = await banco.buscar<Ponto>(`${RAIZ}/pontos`, {
        filtros: [['dispositivoId', '==', dispositivoId]],
        ordem: [['nsr', 'desc']],
        limite: 1,
      })
      return batida?.nsr ?? 0
    }
    const novas = await comAsProvasDosAparelhos(batidasQueFaltam(acervo, ultima, agora), acervo, ultimoNsrDe)
    // Each slice is written separately. If one fails, the earlier ones remain stored and the next
    // run recognises them by id.
    for (const parte of fatiar(novas, POR_COMMIT)) {
      const lote = banco.lote()
      // The demo mark set here is what the next run relies on to tell these punches from a
      // visitor's.
      for (const { id, ...batida } of parte)
        lote.gravar(`${RAIZ}/pontos/${id}`, { ...batida, demo: true, criadoEm: AGORA, atualizadoEm: AGORA })
      await banco.escrever(lote)
    }
  },
})
