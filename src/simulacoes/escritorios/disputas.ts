import { mudancaPorDesfazer } from '@/cadastro/ficha/desfazerMudanca'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { acaoDaFatura } from '@/faturamento/fatura/acaoDaFatura'
import { recebidoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { pagoDaDespesa, saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { lerFicha } from '../escalaEPonto'
import type { Vida } from '../paraTestes'
import type { Colega } from './colegas'
import { contaAPagar, cuidarDasPessoas, faturar, type Mundo } from './tarefas'

/*
 * Um desfaz o que tem na tela, e outro continua por cima. O que ao outro se disse que ficou feito, fica. Quem já vê o que o outro fez não
 * desfaz nada.
 */

interface Disputa {
  oQue: string
  desfazer: (quem: Colega) => Promise<unknown>
  continuar: (quem: Colega) => Promise<unknown>
  ficou: () => Promise<boolean>
}

const MOTIVO = 'Foi engano'
const [ANTES, DEPOIS] = [100_00, 50_00]

/** Prepara o que se vai disputar. */
export async function abrirDisputas(casa: Vida['casa'], { contratos, vidas }: Mundo): Promise<Disputa[]> {
  const { banco, raiz, ler } = casa
  const escritorio = faturar({ casa })

  async function cobrar(oQue: string): Promise<string> {
    await escritorio.cobrarAMais(contratos[0]!, 1_000_00, oQue)
    return (await ler<Fatura>('faturas')).find(({ descricao }) => descricao === oQue)!.id
  }
  const lerFatura = async ({ casa: { banco } }: Pick<Colega, 'casa'>, id: string) => ({
    ...(await banco.ler<Fatura>(`${raiz}/faturas/${id}`))!,
    id,
  })
  const receber = (id: string) => async (quem: Colega) =>
    faturar(quem).receber(await lerFatura(quem, id), hoje(), DEPOIS)
  const recebida = (id: string) => async () => {
    const { status, recebimentos = [] } = await lerFatura({ casa }, id)
    return status !== 'Cancelada' && recebimentos.some(({ valorCentavos }) => valorCentavos === DEPOIS)
  }
  const aFatura = (acao: 'cancelar' | 'desfazer-baixa', id: string, tinha: number) => async (quem: Colega) => {
    const recebidoVistoCentavos = recebidoDaFatura(await lerFatura(quem, id))
    if (recebidoVistoCentavos === tinha)
      await acaoDaFatura({ acao, faturaId: id, motivo: MOTIVO, recebidoVistoCentavos })
  }

  const paga = await cobrar('Já recebida em parte')
  await escritorio.receber(await lerFatura({ casa }, paga), hoje(), ANTES)
  const porCancelar = await cobrar('Por cancelar')

  const lerConta = async ({ casa: { banco } }: Pick<Colega, 'casa'>) =>
    (await banco.ler<Despesa>(`${raiz}/despesas/disputada`))!
  const pagar = (valorCentavos: number) => async (quem: Pick<Colega, 'casa'>) => {
    const saldoVistoCentavos = saldoAPagar(await lerConta(quem))
    const pagamento = { valorCentavos, saldoVistoCentavos, contaBancariaId: 'banco' }
    await despesaAcao({ acao: 'pagar', despesaId: 'disputada', em: hoje(), ...pagamento })
  }
  await gravarOuFalhar([contaAPagar('disputada', 1_000_00)])
  await pagar(ANTES)({ casa })

  const { id: pessoa } = vidas[0]!
  const promover = (quem: Pick<Colega, 'casa'>, dia: Dia, cargo: string, salarioCentavos: number) =>
    cuidarDasPessoas(quem).mudarContrato(pessoa, dia, { cargo, salarioCentavos })
  const ontem = somarDias(hoje(), -1)
  await promover({ casa }, ontem, 'Encarregado', 8_000_00)

  return [
    {
      oQue: 'desfazer a baixa, e receber mais',
      desfazer: aFatura('desfazer-baixa', paga, ANTES),
      continuar: receber(paga),
      ficou: recebida(paga),
    },
    {
      oQue: 'cancelar a fatura, e recebê-la',
      desfazer: aFatura('cancelar', porCancelar, 0),
      continuar: receber(porCancelar),
      ficou: recebida(porCancelar),
    },
    {
      oQue: 'desfazer o pagamento, e pagar mais',
      async desfazer(quem) {
        const pagoVistoCentavos = pagoDaDespesa(await lerConta(quem))
        if (pagoVistoCentavos === ANTES)
          await despesaAcao({ acao: 'estornar', despesaId: 'disputada', motivo: MOTIVO, pagoVistoCentavos })
      },
      continuar: pagar(DEPOIS),
      ficou: async () => !!(await lerConta({ casa })).pagamentos?.some(um => um.valorCentavos === DEPOIS),
    },
    {
      oQue: 'desfazer uma promoção, e promover outra vez',
      async desfazer(quem) {
        const ficha = await lerFicha(quem.casa, pessoa)
        const { aPartirDe, registro } = mudancaPorDesfazer(ficha)!
        if (aPartirDe === ontem) await gravarEdicao('funcionarios', pessoa, ficha, registro)
      },
      continuar: quem => promover(quem, hoje(), 'Supervisor', 9_000_00),
      async ficou() {
        const ficha = await banco.ler<Funcionario>(`${raiz}/funcionarios/${pessoa}`)
        return ficha?.cargo === 'Supervisor' && ficha.salarioCentavos === 9_000_00
      },
    },
  ]
}
