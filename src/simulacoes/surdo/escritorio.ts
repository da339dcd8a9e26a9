import type { Ferias } from '@/afastamentos/tipos'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { daPessoa } from '../escalaEPonto'
import type { Atos, Casa } from '../salarios/escritorio'
import type { Saida, Vida } from '../salarios/mundo'
import type { abrirTesouraria } from '../salarios/pagamentos'

/* O escritório que não lê avisos: registra o que lhe vêm dizer, aceita todas as ressalvas, e só onde uma recusa o para faz o que ela manda. */

const POR_TENTAR = 3
/** O aviso que `fecharSemLer` dá de um mês já pago que mudou. */
const POR_REVER = 'mes-pago-por-rever'

export function abrirSurdo(casa: Casa, tesouraria: ReturnType<typeof abrirTesouraria>) {
  /** O que já se lhe disse de cada pessoa, pelo nome, sem ele o ler. */
  const ditos: { id: string; dia: Dia; oQue: string }[] = []
  const dizer = (id: string, oQue: string) => void ditos.push({ id, dia: hoje(), oQue })
  const ditoDe = (quem: string, desde = '') =>
    ditos.flatMap(({ id, dia, oQue }) => (id === quem && dia > desde ? `${dia} ${oQue}` : []))

  /** O papel guarda-se, e o que ele muda no INSS fica por responder; a saída que alguém esqueceu, por digitar. */
  const aoSeuJeito = (atos: Atos): Atos => {
    /** A data que não serve passa à primeira que serve. */
    async function transferir(vida: Vida, desde: Dia, vez = 0): Promise<void> {
      try {
        await atos.transferir(vida, desde)
      } catch (erro) {
        const { message } = erro as Error
        dizer(vida.id, message)
        if (vez === POR_TENTAR || !/escolha uma data depois/.test(message)) throw erro
        const dia1 = `${hoje().slice(0, 7)}-01`
        await transferir(vida, desde < dia1 ? dia1 : somarDias(desde, 1), vez + 1)
      }
    }
    return { ...atos, transferir, lancarAtestado: atos.guardarAtestado, digitarAsSaidas: async () => {} }
  }

  /** Um mês já pago que espera por ser revisto não explica o que se paga mal deste. */
  const ditoDoMes = (id: string, mes: Mes, deveDeAntes: boolean) =>
    ditoDe(id, `${mes}-02`).filter(dito => deveDeAntes || !dito.endsWith(POR_REVER))

  async function fecharFolha(mes: Mes, pagaEm: Dia) {
    const { linhas, avisos } = await tesouraria.fecharSemLer(mes, pagaEm)
    for (const [chave, casos] of Object.entries(avisos)) for (const caso of casos) dizer(caso.split(/[:,]/)[0]!, chave)
    return linhas
  }

  /** Aonde a recusa o manda, vai. */
  async function acertar(id: string, saida: Saida) {
    const { minutos, avisos } = await tesouraria.avisosDaSaida(id, saida.dia)
    for (const aviso of minutos ? ['horas de folgas por pagar', ...avisos] : avisos) dizer(id, aviso)
    try {
      return await tesouraria.confirmarSaida(id, saida)
    } catch (erro) {
      const { message } = erro as Error
      dizer(id, message)
      for (const { id: feriasId, status } of await daPessoa<Ferias>(casa, 'ferias', id))
        if (status === 'Programada') await tesouraria.pagarFerias(id, feriasId)
      return tesouraria.acertar(id, saida)
    }
  }

  return { ditoDe, ditoDoMes, aoSeuJeito, fecharFolha, acertar }
}
