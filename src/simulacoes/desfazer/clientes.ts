import { novoId } from '@nuvem/comum/caminhos'
import { outroInstante } from '@nuvem/servidor/paraTestes'
import type { Dia } from '@/data/calendario/dias'
import { faturaCancelada } from '@/data/empresa/faturas'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { gravarEmLote } from '@/data/gravacao/lote'
import { contratoSeVoltarAtras, type EncerramentoDeContrato } from '@/faturamento/contratos/contratoSituacao'
import type { FormularioDoContrato } from '@/faturamento/contratos/formulario/formularioDoContrato'
import { registroDoEncerramento } from '@/faturamento/contratos/registroDoEncerramento'
import { emitirUmaFatura } from '@/faturamento/emitir/emitirFaturas'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { recebidoDaFatura, saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { reabrirMedicao } from '@/faturamento/medir/gravarMedicao'
import type { Medicao } from '@/faturamento/medir/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { abrirEscritorio } from '../clientes/escritorio'
import { AMANHA, type Atos, type Gemeo, HOJE, MES, MOTIVO, type Mundo } from './gemeos'

/* O que se cobra de um cliente, e o contrato que o manda. */

const OUTUBRO = '2026-10'

export async function faturaDeOutubro(mundo: Mundo, { contrato }: Gemeo): Promise<Fatura> {
  const dele = await mundo.lerOnde<Fatura>('faturas', 'contratoId', contrato)
  const viva = dele.find(uma => uma.competencia === OUTUBRO && !uma.adicional && !faturaCancelada(uma))
  if (!viva) throw new Error('A fatura de outubro já não está na lista.')
  return viva
}

export function atosDasFaturas(mundo: Mundo): Atos {
  const escritorio = abrirEscritorio(mundo)
  const daqui = (gemeo: Gemeo) => faturaDeOutubro(mundo, gemeo)

  async function editar(gemeo: Gemeo, campos: Partial<Fatura>) {
    const antes = await daqui(gemeo)
    const gravar = (novos: Partial<Fatura>) =>
      acaoDaFatura({ acao: 'editar', faturaId: antes.id, campos: novos, motivo: MOTIVO })
    await gravar(campos)
    return () => gravar(Object.fromEntries(Object.keys(campos).map(campo => [campo, antes[campo as keyof Fatura]])))
  }

  async function receber(gemeo: Gemeo, quanto?: number) {
    const { id: faturaId, ...fatura } = await daqui(gemeo)
    const saldoVistoCentavos = saldoDaFatura({ id: faturaId, ...fatura })
    const pago = { em: HOJE, valorCentavos: quanto ?? saldoVistoCentavos, contaBancariaId: gemeo.banco }
    await acaoDaFatura({ acao: 'receber', faturaId, chave: novoId(), saldoVistoCentavos, ...pago })
    return async () => {
      const recebidoVistoCentavos = recebidoDaFatura(await daqui(gemeo))
      await acaoDaFatura({ acao: 'desfazer-baixa', faturaId, motivo: MOTIVO, recebidoVistoCentavos })
    }
  }

  return {
    'cancelar a fatura, e emitir outra': {
      async fazer(gemeo) {
        await acaoDaFatura({ acao: 'cancelar', faturaId: (await daqui(gemeo)).id, motivo: MOTIVO })
        return () => emitirUmaFatura({ tipo: 'contrato', contratoId: gemeo.contrato, competencia: OUTUBRO })
      },
    },
    'excluir a fatura, e restaurá-la': {
      async fazer(gemeo) {
        const { id: faturaId } = await daqui(gemeo)
        await acaoDaFatura({ acao: 'excluir', faturaId, motivo: MOTIVO })
        return () => acaoDaFatura({ acao: 'restaurar', faturaId, motivo: MOTIVO })
      },
    },
    receber: { fazer: gemeo => receber(gemeo) },
    'receber uma parte': { fazer: gemeo => receber(gemeo, 3_000_00) },
    'dar uma nota de crédito': {
      async fazer(gemeo) {
        const { id: faturaId } = await daqui(gemeo)
        const nota = { valorCentavos: 150_00, motivo: 'glosa', descricao: 'Glosa', competencia: MES }
        await acaoDaFatura({ acao: 'lancar-nota-de-credito', faturaId, chave: novoId(), nota })
        return async () => {
          const notaId = (await daqui(gemeo)).notasCredito![0]!.id
          await acaoDaFatura({ acao: 'cancelar-nota-de-credito', faturaId, notaId, motivo: MOTIVO })
        }
      },
    },
    'corrigir o valor da fatura': { fazer: gemeo => editar(gemeo, { valorCentavos: 12_000_00 }) },
    'prorrogar o vencimento': { fazer: gemeo => editar(gemeo, { dataVencimento: '2026-12-15' }) },
    'cobrar a mais': {
      async fazer({ contrato }) {
        await escritorio.cobrarAMais(contrato, 700_00, 'Serviço extra')
        const [aMais] = (await mundo.lerOnde<Fatura>('faturas', 'contratoId', contrato)).filter(uma => uma.adicional)
        return () => acaoDaFatura({ acao: 'excluir', faturaId: aMais!.id, motivo: MOTIVO })
      },
    },
  }
}

export function atosDosContratos(mundo: Mundo): Atos {
  const { lerUm, lerOnde, marta } = mundo
  const escritorio = abrirEscritorio(mundo)

  async function mudar(id: string, campo: keyof FormularioDoContrato & keyof Contrato, novo: unknown, desde?: Dia) {
    const antes = (await lerUm<Contrato>('contratos', id))[campo] ?? ''
    await escritorio.mudarContrato(id, { [campo]: novo }, desde)
    return () => escritorio.mudarContrato(id, { [campo]: antes }, desde)
  }

  /** "Voltar atrás", na ficha do contrato. */
  async function voltarAtras(id: string) {
    const contrato = await lerUm<Contrato>('contratos', id)
    const fica = contratoSeVoltarAtras(
      contrato,
      await lerOnde<EncerramentoDeContrato>('contratos_encerramentos', 'contratoId', id),
    )
    const { status, vigenciaFim = '' } = contrato
    const registro = registroDoEncerramento(contrato, { tipo: 'revertido' }, marta, contrato)
    if (status === fica.status && vigenciaFim === (fica.vigenciaFim ?? '')) await gravarEmLote([registro])
    else await gravarEdicao('contratos', id, { status, vigenciaFim }, fica, { junto: [registro] })
  }

  /** Cada registro do fim vale pela hora em que se fez. */
  async function acabar(id: string, dia: Dia, confirmar: boolean) {
    await escritorio.notificar(id, dia)
    await outroInstante()
    if (confirmar) {
      await escritorio.encerrar(id)
      await outroInstante()
    }
    return () => voltarAtras(id)
  }

  return {
    'aditivo de valor': { fazer: ({ contrato }) => mudar(contrato, 'valorMensalCentavos', 11_000_00, `${MES}-01`) },
    'aditivo de valor de um mês já faturado': {
      fazer: ({ contrato }) => mudar(contrato, 'valorMensalCentavos', 11_000_00, `${OUTUBRO}-01`),
    },
    'suspender o contrato': { fazer: ({ contrato }) => mudar(contrato, 'status', 'Suspenso', `${MES}-01`) },
    'dar prazo ao contrato': { fazer: ({ contrato }) => mudar(contrato, 'vigenciaFim', `${MES}-25`) },
    'notificar o fim do contrato': { fazer: ({ contrato }) => acabar(contrato, `${MES}-15`, false) },
    'encerrar o contrato': { fazer: ({ contrato }) => acabar(contrato, `${MES}-15`, true) },
    'encerrar o contrato que já acabou': { fazer: ({ contrato }) => acabar(contrato, `${MES}-06`, true) },
    'desativar um posto': {
      async fazer({ garagem }) {
        await updateItem('postos', garagem, { status: 'Inativo', valeDesde: AMANHA })
        return () => updateItem('postos', garagem, { status: 'Ativo', valeDesde: AMANHA })
      },
    },
    'fechar a medição': {
      async fazer({ contrato }) {
        await escritorio.medir(contrato, OUTUBRO, medicao => medicao)
        return async () => {
          const [medicao] = await lerOnde<Medicao>('medicoes', 'contratoId', contrato)
          await reabrirMedicao(medicao!)
          await deleteItem('medicoes', medicao!.id)
        }
      },
    },
  }
}
