import { noServidor } from '@nuvem/cliente/funcoes'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { combustiveisRepetidos } from '@/financeiro/reembolsar/abastecimentoRepetido'
import { idDoReembolso, montarDespesaCampo, pendentesDeCampo } from '@/financeiro/reembolsar/despesaCampo'
import type { DespesaDeCampo } from '@/financeiro/reembolsar/tipos'
import type { Abastecimento, Motorista } from '@/frota/tipos'
import type { Marcar, Vida } from '../paraTestes'

/*
 * O combustível que alguém paga do bolso. Às vezes pede-o duas vezes, na frota e como despesa; o financeiro compara os cupons só quando
 * a janela lhe diz que há outro igual.
 */

const decidir =
  noServidor<typeof import('@/financeiro/reembolsar/servidor/decidirDespesaDeCampo.funcao')>('decidirDespesaDeCampo')

interface Cupom {
  quem: Motorista
  centavos: number
  /** Os ids dos registros que levam a foto dele. */
  registros: string[]
}

export function abrirReembolsos({ casa, sorte, balanco }: Vida, marcar: Marcar) {
  const { gravar, ler } = casa
  const cupons: Cupom[] = []
  let feitos = 0

  async function pedir(cupom: Cupom): Promise<string> {
    const { quem, centavos: valorCentavos } = cupom
    const id = `g${++feitos}`
    const gasto = { data: hoje(), valorCentavos, tipo: 'combustivel', descricao: 'Abastecimento', qtdFotos: 1 }
    const envio = { porUid: quem.uid, porNome: quem.nome, emISO: new Date().toISOString() }
    await gravar(`despesas_campo/${id}`, montarDespesaCampo({ ...gasto, ...envio }))
    cupom.registros.push(id)
    return id
  }

  return {
    /** Responde o pedido que vai com o abastecimento; sem a foto do cupom, pede-se depois em "Despesa de campo". */
    async pagarDoBolso(abastecimentoId: string, quem: Motorista, centavos: number): Promise<string | null> {
      const cupom = { quem, centavos, registros: [abastecimentoId] }
      cupons.push(cupom)
      const comFoto = sorte.chance(0.85)
      if (!comFoto || sorte.chance(0.08)) marcar(somarDias(hoje(), sorte.inteiro(0, 1)), '23:00', () => pedir(cupom))
      return comFoto ? pedir(cupom) : null
    },

    /** À segunda-feira, o que espera decisão. */
    async decidirPedidos() {
      for (const { id } of pendentesDeCampo(await ler<DespesaDeCampo>('despesas_campo'))) {
        const gastos = await ler<DespesaDeCampo>('despesas_campo')
        const gasto = gastos.find(um => um.id === id)!
        const iguais = combustiveisRepetidos(gasto, await ler<Abastecimento>('abastecimentos'), gastos)
        const { registros } = cupons.find(um => um.registros.includes(id))!
        const jaPedido = iguais.some(um => registros.includes(um.id))
        if (iguais.length)
          balanco.anotar('combustível repetido', jaPedido ? 'certas' : 'abertas', `${gasto.data} ${iguais[0]!.texto}`)
        await decidir(
          jaPedido ? { id, decisao: 'recusar', motivo: 'O mesmo cupom' } : { id, decisao: 'aprovar', em: hoje() },
        )
        await casa.servidor.gatilhos.esperar()
      }
    },

    /** Cada cupom reembolsa-se uma vez. */
    async conferirReembolsos() {
      const contas = new Map((await ler<Despesa>('despesas')).map(conta => [conta.id, conta.valorCentavos]))
      for (const { quem, centavos, registros } of cupons) {
        const recebeu = registros.reduce((soma, id) => soma + (contas.get(idDoReembolso(id)) ?? 0), 0)
        const oQue = `${quem.nome} gastou ${formatarCentavos(centavos)}, e recebe ${formatarCentavos(recebeu)}`
        balanco.anotar('reembolso', recebeu === centavos ? 'certas' : 'erradas', oQue, recebeu - centavos)
      }
    },
  }
}
