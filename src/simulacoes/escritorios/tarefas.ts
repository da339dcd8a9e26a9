import { noServidor } from '@nuvem/cliente/funcoes'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { abrirOrdemNumerada } from '@/campo/ordens/gravarOrdem'
import { lerOrdem } from '@/campo/ordens/leituraDaOrdem'
import { type Mes, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { gravarEdicao } from '@/data/gravacao/edicao'
import type { Despesa } from '@/data/lancamentos/despesa'
import { gravarFolga } from '@/escalas/agenda/dia/gravarNoDia'
import type { Lotacao } from '@/escalas/tipos'
import { gravarAcompanhamento } from '@/faturamento/cobrar/acompanhamento'
import type { AcompanhamentoDaCobranca } from '@/faturamento/cobrar/pausaDaCobranca'
import type { Medicao } from '@/faturamento/medir/tipos'
import { compraAcao } from '@/financeiro/comprar/compraAcao'
import { despesaAcao, gravarOuFalhar } from '@/financeiro/pagar/chamadas'
import { saldoAPagar } from '@/financeiro/saldoDaDespesa'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { escalarFreelancer } from '@/rondas/equipe/freelancers/freelancer'
import { abrirEscritorio } from '../clientes/escritorio'
import { daPessoa, lerFicha } from '../escalaEPonto'
import { criarAtos, EMPRESA } from '../salarios/escritorio'
import { naData, POSTOS, trabalhaNoDia, type Vida } from '../salarios/mundo'
import type { Colega } from './colegas'
import { importarAEquipe, importarOExtrato, PLANILHAS } from './planilhas'

/* O que se faz no escritório a qualquer hora, de que ninguém avisa os outros. Feitas por qualquer ordem, dão o mesmo. */

const emitirCarta = noServidor<typeof import('@/documentos/cartas/servidor/cartaEmitir.funcao')>('cartaEmitir')
export const noCaixa =
  noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')

export interface Tarefa {
  oQue: string
  fazer: (quem: Colega) => Promise<unknown>
}

export const FREELANCER = { id: 'avulso', nome: 'Rui Avulso' }

export interface Mundo {
  contratos: readonly string[]
  /** O que se fatura pelo que se mediu. */
  medido: string
  vidas: readonly Vida[]
  contas: readonly string[]
}

export const contaAPagar = (id: string, valorCentavos: number) => {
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

/** "A faturar": marca tudo, e emite; o que se mede espera pela medição. */
export const emitirTudo = (quem: Colega) =>
  faturar(quem).emitir((_, porque) => !/costuma ser faturado por MEDIÇÃO/.test(porque))

const comUmTurnoAMenos = (medicao: Medicao): Medicao => ({
  ...medicao,
  postos: medicao.postos.map(posto => ({ ...posto, turnosPrevistos: 31, turnosCobertos: 30 })),
})

/** Abre a medição do mês, ou a que um colega já tenha aberto, e fecha-a com um turno a menos. */
export async function medir(quem: Pick<Colega, 'casa'>, contratoId: string, mes: Mes): Promise<void> {
  const doMes = (await quem.casa.ler<Medicao>('medicoes')).find(
    um => um.contratoId === contratoId && um.competencia === mes,
  )
  if (doMes && doMes.status !== 'Aberta') return
  await faturar(quem).medir(contratoId, mes, comUmTurnoAMenos, doMes)
}

export const faturar = ({ casa }: Pick<Colega, 'casa'>) => abrirEscritorio(casa)
export const cuidarDasPessoas = ({ casa }: Pick<Colega, 'casa'>) =>
  criarAtos(
    casa,
    () => ({}),
    async (_, gravar) => void (await gravar()),
  )

export const darPremio = (id: string, competencia: Mes, valorCentavos: number, descricao: string): Tarefa => ({
  oQue: `${descricao} de ${id}`,
  async fazer() {
    const daPessoa = { funcionarioId: id, funcionarioNome: id, empresaId: EMPRESA, competencia }
    const premio = { natureza: 'gratificacao', valorCentavos, descricao, origem: 'avulso' }
    const { recusas } = await gravarLancamentos([{ ...daPessoa, ...premio, id: descricao.replace(/\W+/g, '-') }])
    if (recusas.length) throw new Error(recusas[0]!.erro)
  },
})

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

const COMBINA_SE = {
  pausada: { pausada: true, pausaAte: '2027-01-20' },
  promessa: { promessaPara: '2027-01-15' },
  observacao: { observacao: 'Liga na véspera' },
} as const

/** Quase sempre o primeiro que falta: assim andam todos à volta do mesmo registro. */
const umaVezCada = <T>(todas: readonly T[]) => {
  const restam = [...todas]
  return (sorte: Sorteio) => restam.splice(sorte.chance(0.8) ? 0 : sorte.inteiro(0, restam.length - 1), 1)[0]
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
  const emDobro = PLANILHAS.flatMap(n => [n, n])
  const porCombinar = umaVezCada(
    contratos.flatMap(id => Object.entries(COMBINA_SE).map(([oQue, combinado]) => ({ id, oQue, combinado }))),
  )
  const porEscalar = umaVezCada(POSTOS.flatMap(posto => [posto, posto]))
  const [porImportar, extratos] = [umaVezCada(emDobro), umaVezCada(emDobro)]
  const porAumentar = umaVezCada(
    vidas.flatMap(({ id }) =>
      [{ salarioCentavos: 7_100_00 }, { adicionalPericulosidade: true }].map(campos => ({
        id,
        campos,
      })),
    ),
  )
  const porAdoecer = umaVezCada(
    vidas.flatMap(vida => [0, 1, 2].map(daqui => ({ vida, dia: somarDias(hoje(), daqui) }))),
  )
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
      const um = porCombinar(sorte)
      return (
        um && {
          oQue: `combinar ${um.oQue} com ${um.id}`,
          async fazer({ casa, nome }) {
            const fatura = (await faturar({ casa }).faturasDe(um.id)).find(({ adicional }) => !adicional)!
            const combinados = await casa.ler<AcompanhamentoDaCobranca>('faturas_cobranca')
            const visto = combinados.find(({ id }) => id === fatura.id) ?? {}
            await gravarAcompanhamento(fatura, visto, { ...visto, ...um.combinado }, nome)
          },
        }
      )
    },
    () => {
      const posto = porEscalar(sorte)
      return (
        posto && {
          oQue: `escalar o freelancer em ${posto.id}`,
          async fazer({ casa }) {
            const escalas = await casa.ler<Lotacao>('escalas')
            const lotacoes = escalas.filter(({ funcionarioId }) => funcionarioId === FREELANCER.id)
            const { id: postoId, horaEntrada, horaSaida } = posto
            const lugar = { postoNome: postoId, lotacoes, escalas }
            await escalarFreelancer(FREELANCER, { postoId, horaEntrada, horaSaida }, lugar)
          },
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
      const um = porAumentar(sorte)
      return (
        um && {
          oQue: `mudar ${Object.keys(um.campos)} de ${um.id}`,
          fazer: quem => cuidarDasPessoas(quem).mudarContrato(um.id, hoje(), um.campos),
        }
      )
    },
    () => {
      const um = porAdoecer(sorte)
      return (
        um && {
          oQue: `atestado de ${um.vida.id} em ${um.dia}`,
          fazer: quem => cuidarDasPessoas(quem).lancarAtestado(um.vida, { de: um.dia, ate: um.dia }),
        }
      )
    },
    () => {
      const n = vez
      const termos = { clienteId: `c${n % 3}`, empresaId: 'e', status: 'Ativo', vigenciaInicio: '2026-11-01' } as const
      const contrato = { ...termos, descricao: `Limpeza ${n}`, valorMensalCentavos: valor(), diaVencimento: 10 }
      return { oQue: `assinar o contrato ${n}`, fazer: quem => faturar(quem).assinar(contrato) }
    },
    () => ({ oQue: 'faturar', fazer: emitirTudo }),
    () => {
      const [id, n] = [sorte.um(pessoas), vez]
      const ondeVai = { data: hoje(), local: 'Niterói', inicio: hoje(), fim: '', horario: '07:00 às 19:00', escala: '' }
      const porque = { motivo: 'outro', motivoOutro: `Visita ${n}`, observacao: '', mascararCpf: false } as const
      const destinatario = { nome: 'Cliente', posto: '', endereco: '', aosCuidados: '' }
      return {
        oQue: `a carta ${n} de ${id}`,
        fazer: () =>
          emitirCarta({
            chave: `carta-${n}`,
            funcionarioId: id,
            postoId: 'recepcao',
            form: { ...ondeVai, ...porque, destinatario },
          }),
      }
    },
    () => {
      const n = vez
      const { id: _, numero: __, historico: ___, ...emBranco } = lerOrdem({})
      return {
        oQue: `abrir a ordem ${n}`,
        fazer: ({ uid, nome }) =>
          abrirOrdemNumerada({ ...emBranco, titulo: `Ordem ${n}`, abertaEm: agoraEmISO() }, { uid, nome }),
      }
    },
    () => darPremio(sorte.um(pessoas), hoje().slice(0, 7), valor(), `Prêmio ${vez}`),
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
      const n = porImportar(sorte)
      return n === undefined ? n : { oQue: `importar a equipe ${n}`, fazer: quem => importarAEquipe(quem, n) }
    },
    () => {
      const n = extratos(sorte)
      return n === undefined ? n : { oQue: `importar o extrato ${n}`, fazer: quem => importarOExtrato(quem, n) }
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
