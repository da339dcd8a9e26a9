import { noServidor } from '@nuvem/cliente/funcoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { gravarFolga } from '@/escalas/agenda/dia/gravarNoDia'
import type { Lotacao } from '@/escalas/tipos'
import { compraAcao } from '@/financeiro/comprar/compraAcao'
import type { Despesa } from '@/financeiro/despesa'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { abrirEscritorio } from '../clientes/escritorio'
import { daPessoa, lerFicha } from '../escalaEPonto'
import { criarAtos, EMPRESA } from '../salarios/escritorio'
import { naData, POSTOS, trabalhaNoDia, type Vida } from '../salarios/mundo'
import type { Colega } from './colegas'

/* O que se faz no escritório a qualquer hora, de que ninguém avisa os outros. Feitas por qualquer ordem, dão o mesmo. */

export const noCaixa =
  noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')

export interface Tarefa {
  oQue: string
  fazer: (quem: Colega) => Promise<unknown>
}

export interface Mundo {
  contratos: readonly string[]
  vidas: readonly Vida[]
  contas: readonly string[]
}

const contaAPagar = (id: string, valorCentavos: number) => {
  const campos = { descricao: id, valorCentavos, categoriaId: 'des-outras', empresaId: 'e' }
  const datas = { dataCompetencia: hoje(), dataVencimento: somarDias(hoje(), 10) }
  return { op: 'criar', id, campos: { ...campos, ...datas } } as const
}

/** As que já estavam lançadas, à espera de quem as pague. */
export async function lancarContas(sorte: Sorteio, quantas: number): Promise<string[]> {
  const contas = Array.from({ length: quantas }, (_, n) =>
    contaAPagar(`fornecedor-${n}`, sorte.inteiro(5, 900) * 10_00),
  )
  await gravarOuFalhar(contas)
  return contas.map(({ id }) => id)
}

const faturar = ({ casa }: Colega) => abrirEscritorio(casa)
const cuidarDasPessoas = ({ casa }: Colega) =>
  criarAtos(
    casa,
    () => ({}),
    async (_, gravar) => void (await gravar()),
  )

/** Cada campo muda-o um só: de dois que escrevem o mesmo, fica o último, e ninguém estranha. */
const CAMPOS_DO_CONTRATO = {
  descricao: 'Portaria e recepção',
  diaVencimento: 15,
  observacao: 'Pede a chave na véspera',
  faturamentoEmail: 'contas@cliente.example',
  faturamentoObs: 'Mandar com o número do pedido',
  valorMensalCentavos: 9_876_00,
  materialTetoCentavos: 500_00,
} as const

const CAMPOS_DA_FICHA = {
  telefone: '(21) 99999-1234',
  email: 'pessoa@casa.example',
  observacoes: 'Prefere falar à tarde',
  cargo: 'Líder de portaria',
  tamanhoCamisa: 'G',
} as const

const umaVezCada = <T>(todas: readonly T[]) => {
  const restam = [...todas]
  return (sorte: Sorteio) => restam.splice(sorte.inteiro(0, restam.length - 1), 1)[0]
}

/** Dá, de cada vez que se chama, as tarefas de uma tarde. */
export function tarefasAoAcaso(sorte: Sorteio, { contratos, vidas, contas }: Mundo) {
  const pessoas = vidas.map(({ id }) => id)
  let vez = 0
  const campoDoContrato = umaVezCada(
    contratos.flatMap(id => Object.entries(CAMPOS_DO_CONTRATO).map(([campo, valor]) => ({ id, campo, valor }))),
  )
  const campoDaFicha = umaVezCada(
    pessoas.flatMap(id => Object.entries(CAMPOS_DA_FICHA).map(([campo, valor]) => ({ id, campo, valor }))),
  )
  const diaDeFolga = umaVezCada(
    vidas.flatMap(vida =>
      [3, 4, 5, 6, 7, 8, 9]
        .map(daqui => ({ id: vida.id, dia: somarDias(hoje(), daqui) }))
        .filter(({ dia }) => trabalhaNoDia(vida, dia)),
    ),
  )
  const porTransferir = umaVezCada(vidas)
  const porPagar = umaVezCada(contas)
  const valor = () => sorte.inteiro(10, 90) * 10_00 + sorte.inteiro(0, 99)

  const ESPECIES: readonly (() => Tarefa | undefined)[] = [
    () => {
      const [contrato, centavos, oQue] = [sorte.um(contratos), valor(), `Serviço extra ${vez}`]
      return { oQue: `cobrar "${oQue}"`, fazer: quem => faturar(quem).cobrarAMais(contrato, centavos, oQue) }
    },
    () => {
      const [contrato, centavos] = [sorte.um(contratos), sorte.inteiro(1, 9) * 10_00]
      return {
        oQue: `receber ${centavos} de ${contrato}`,
        async fazer(quem) {
          const fatura = (await faturar(quem).faturasDe(contrato)).find(({ adicional }) => !adicional)
          await faturar(quem).receber(fatura!, hoje(), centavos)
        },
      }
    },
    () => {
      const [contrato, centavos] = [sorte.um(contratos), sorte.inteiro(1, 9) * 1_00]
      return {
        oQue: `abater ${centavos} de ${contrato}`,
        async fazer(quem) {
          const fatura = (await faturar(quem).faturasDe(contrato)).find(({ adicional }) => !adicional)
          await faturar(quem).abater(fatura!, centavos, 'glosa')
        },
      }
    },
    () => {
      const um = campoDoContrato(sorte)
      return (
        um && {
          oQue: `mudar ${um.campo} de ${um.id}`,
          fazer: quem => faturar(quem).mudarContrato(um.id, { [um.campo]: um.valor }),
        }
      )
    },
    () => {
      const um = campoDaFicha(sorte)
      return (
        um && {
          oQue: `mudar ${um.campo} de ${um.id}`,
          async fazer({ casa }) {
            const ficha = await lerFicha(casa, um.id)
            await gravarEdicao('funcionarios', um.id, ficha, { ...ficha, [um.campo]: um.valor })
          },
        }
      )
    },
    () => {
      const um = diaDeFolga(sorte)
      return (
        um && {
          oQue: `folga de ${um.id} em ${um.dia}`,
          async fazer({ casa }) {
            const [lotacao] = await daPessoa<Lotacao>(casa, 'escalas', um.id)
            await gravarFolga(lotacao!.id, um.id, um.dia, true)
          },
        }
      )
    },
    () => {
      const vida = porTransferir(sorte)
      if (!vida) return undefined
      const [desde, era] = [somarDias(hoje(), 1), naData(vida.posto, hoje())]
      const valor = POSTOS.find(({ id, tipoJornada }) => id !== era.id && tipoJornada === era.tipoJornada)!
      const posto = [...vida.posto, { desde, sabe: hoje(), valor }]
      return {
        oQue: `passar ${vida.id} a ${valor.id}`,
        fazer: quem => cuidarDasPessoas(quem).transferir({ ...vida, posto }, desde),
      }
    },
    () => {
      const [id, centavos, n] = [sorte.um(pessoas), valor(), vez]
      return {
        oQue: `prémio ${n} de ${id}`,
        async fazer() {
          const competencia = hoje().slice(0, 7)
          const daPessoa = { funcionarioId: id, funcionarioNome: id, empresaId: EMPRESA, competencia }
          const premio = { natureza: 'gratificacao', valorCentavos: centavos, descricao: `Prêmio ${n}` }
          const { recusas } = await gravarLancamentos([{ ...daPessoa, ...premio, id: `premio-${n}`, origem: 'avulso' }])
          if (recusas.length) throw new Error(recusas[0]!.erro)
        },
      }
    },
    () => {
      const [centavos, sai] = [sorte.inteiro(1, 20) * 1_00, sorte.chance(0.5)]
      return {
        oQue: `caixa ${sai ? '-' : '+'}${centavos}`,
        fazer: ({ nome }) =>
          noCaixa({
            contaId: 'gaveta',
            movimento: {
              ...{ dia: hoje(), valorCentavos: centavos, responsavel: nome, motivo: 'Café da portaria' },
              ...(sai ? { tipo: 'pagamento', categoriaId: 'des-outras' } : { tipo: 'recebimento' }),
            } as Parameters<typeof noCaixa>[0]['movimento'],
          }),
      }
    },
    () => {
      const [centavos, n] = [valor(), vez]
      return { oQue: `lançar a conta ${n}`, fazer: () => gravarOuFalhar([contaAPagar(`conta-${n}`, centavos)]) }
    },
    () => {
      const id = porPagar(sorte)
      return !id
        ? undefined
        : {
            oQue: `pagar ${id}`,
            async fazer({ casa }) {
              const conta = await casa.banco.ler<Despesa>(`${casa.raiz}/despesas/${id}`)
              const saldoVistoCentavos = saldoAPagar(conta!)
              const pagamento = { valorCentavos: saldoVistoCentavos, saldoVistoCentavos, contaBancariaId: 'banco' }
              await despesaAcao({ acao: 'pagar', despesaId: id, em: hoje(), ...pagamento })
            },
          }
    },
    () => {
      const n = vez
      const itens = [{ id: 'i', descricao: `Sabão ${n}`, quantidade: 2 }]
      return {
        oQue: `pedir a compra ${n}`,
        fazer: () =>
          compraAcao({ acao: 'criar', empresaId: 'e', requisicao: { itens, justificativa: 'Acabou' } } as Parameters<
            typeof compraAcao
          >[0]),
      }
    },
  ]

  return (quantas: number): Tarefa[] => {
    const tarefas: Tarefa[] = []
    while (tarefas.length < quantas) {
      vez++
      const tarefa = sorte.um(ESPECIES)()
      if (tarefa) tarefas.push(tarefa)
    }
    return tarefas
  }
}

/** O que se ouve e se obedece: abre-se outra vez, e repete-se. O resto é um defeito. */
export const foiDito = (erro: unknown): erro is Error =>
  erro instanceof ErroDaNuvem ? erro.code !== 'internal' : erro instanceof Error && erro.name === 'Error'
