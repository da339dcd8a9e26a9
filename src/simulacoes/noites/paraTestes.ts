import { noServidor } from '@nuvem/cliente/funcoes'
import type { PapelDeTeste } from '@nuvem/servidor/paraTestes'
import type { Prestador } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { cpfDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import type { LocalDeEvento } from '@/eventos/tipos'
import type { Vida } from '../paraTestes'

const noCaixa =
  noServidor<typeof import('@/financeiro/servidor/gravarMovimentoDeCaixa.funcao')>('gravarMovimentoDeCaixa')

/** O dinheiro que havia na gaveta quando se abriu o caixa. */
export const NA_GAVETA = 5_000_00
export const AMBIENTE = 'alfa'
export const EMPRESA = 'alfa'
export const CONTA = {
  ...{ nomeEmpresa: 'Alfa', cnpj: '11222333000181', bancoCodigo: '001', agencia: '1234', conta: '567890' },
}
const FUNCOES = ['Vigilante', 'Recepção', 'Copa'] as const
export type Funcao = (typeof FUNCOES)[number]

export interface Casa {
  id: string
  nome: string
  /** O que se combinou com ela, em reais: a diária de cada função, e o que a casa paga por quem a faz. */
  paga: readonly number[]
  cobra: readonly number[]
  /** A conta do tablet da porta. */
  tablet: PapelDeTeste
  /** Assina o termo pelo link, e a fatura sai sozinha. */
  assina?: true
  /** Paga metade em dinheiro, e a outra daí a um mês. */
  pagaMetade?: true
}
export const CASAS: readonly Casa[] = [
  { id: 'clube', nome: 'Clube Náutico', paga: [150, 120, 100], cobra: [300, 240, 190], tablet: 'RH', assina: true },
  {
    id: 'arena',
    nome: 'Arena Sul',
    paga: [180, 120, 110],
    cobra: [340, 230, 200],
    tablet: 'Financeiro',
    assina: true,
    pagaMetade: true,
  },
  { id: 'galpao', nome: 'Galpão Nove', paga: [150, 110, 100], cobra: [280, 220, 180], tablet: 'Operacional' },
  {
    id: 'jardim',
    nome: 'Jardim das Festas',
    paga: [160, 130, 100],
    cobra: [310, 250, 195],
    tablet: 'Cliente',
    pagaMetade: true,
  },
]

export const diariaEm = ({ paga }: Casa, funcao: Funcao): number => paga[FUNCOES.indexOf(funcao)]! * 100
const cobradoEm = ({ cobra }: Casa, funcao: Funcao): number => cobra[FUNCOES.indexOf(funcao)]! * 100

/** Uma noite como ela foi. */
export interface Noite {
  id: string
  casa: Casa
  data: Dia
  /** As horas dela, contadas da meia-noite do dia em que começa. */
  de: number
  ate: number
  /** Pediu-se alguém para esta função. */
  vigilantes: boolean
  soSaemNoFim: boolean
  /** A quem se disse que viesse. */
  esperados: Map<string, Funcao>
  /** Quem alguém chamou para substituir outro, ainda que não chegue a entrar. */
  chamados: Set<string>
  /** Quem o coordenador deixou entrar no lugar de quem. */
  lugarDe: Map<string, string>
  trabalharam: Map<string, { funcao: Funcao; devidoCentavos: number }>
  desmarcada?: true
  aumento: { paga: number; cobra: number }
  /** Quem se esperava e não trabalhou, por sua conta. */
  faltaram: Set<string>
}

/** Quem trabalhou nela, e o aumento que se combinou depois para os vigilantes. */
export const custaACasa = ({ casa, trabalharam, aumento }: Noite): number =>
  [...trabalharam.values()].reduce(
    (soma, { funcao }) => soma + cobradoEm(casa, funcao) + (funcao === 'Vigilante' ? aumento.cobra : 0),
    0,
  )

/** Dois casais usam a mesma chave Pix. */
const CASAIS: Readonly<Record<string, string>> = { p11: 'p10', p13: 'p12' }
export const chaveDe = (id: string): string => CASAIS[id] ?? id

/** Ninguém está em duas ao mesmo tempo; da tarde para a noite ainda se vai. */
export const sobrepostas = (a: Pick<Noite, 'data' | 'de' | 'ate'>, b: Pick<Noite, 'data' | 'de' | 'ate'>): boolean =>
  a.data === b.data && a.de < b.ate && b.de < a.ate

export const pessoa = (sorte: Sorteio, id: string, funcoes: string[]): Prestador => ({
  ...{ id, nome: `Pessoa ${id}`, cpf: cpfDeExemplo(sorte), status: 'Ativo', funcoes },
  ...{ cnvValidade: '2028-01-01', pixTipo: 'email', pixChave: `${chaveDe(id)}@x.com` },
})

/** A empresa, as casas com os seus preços, e quem trabalha por noite. Os primeiros coordenam, um em cada casa. */
export async function montarEmpresa({ casa, sorte }: Vida, quantos: number) {
  await casa.gravar(`empresas/${EMPRESA}`, { nome: 'Alfa', cnpj: CONTA.cnpj })
  await casa.gravar('config/remessa', { contas: [CONTA] })
  await casa.gravar('contas_financeiras/banco', { apelido: 'Banco', empresaId: EMPRESA, tipo: 'corrente' })
  await casa.gravar('contas_financeiras/gaveta', { apelido: 'Gaveta', empresaId: EMPRESA, tipo: 'caixinha' })
  const abertura = { tipo: 'abertura', dia: hoje(), valorCentavos: NA_GAVETA, responsavel: 'Marta' } as const
  await noCaixa({ contaId: 'gaveta', movimento: abertura })
  const locais = new Map<string, LocalDeEvento>()
  for (const dela of CASAS) {
    const { id, nome } = dela
    await casa.gravar(`eventos_clientes/${id}`, { nome: `${nome} Ltda.`, status: 'Ativo' })
    const local = { nome, clienteId: id, endereco: '', clienteNome: nome, geo: null, status: 'Ativo' as const }
    await casa.gravar(`eventos_locais/${id}`, local)
    locais.set(id, { ...local, id, contatoNome: '', contatoTelefone: '' })
    for (const funcao of FUNCOES)
      await casa.gravar(`eventos_precos/${id}-${FUNCOES.indexOf(funcao)}`, {
        ...{ funcao, rotulo: '', clienteId: id, ativo: true, refeicaoCentavos: 0, comissaoCentavos: 0 },
        ...{ diariaCentavos: diariaEm(dela, funcao), cobradoCentavos: cobradoEm(dela, funcao) },
      })
  }
  const gente = Array.from({ length: quantos }, (_, i): Prestador => {
    const id = `p${String(i).padStart(2, '0')}`
    if (i < CASAS.length) return { ...pessoa(sorte, id, ['Coordenação']), podeAutorizarSubstituicao: true }
    return pessoa(sorte, id, [i % 2 ? 'Vigilante' : i % 4 ? 'Recepção' : 'Copa'])
  })
  for (const um of gente) await casa.gravar(`prestadores/${um.id}`, um)
  return { locais, gente }
}
