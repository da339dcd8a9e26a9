import type { Dia } from '@/data/calendario/dias'
import { cnpjDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { normalizarTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { MUNDO, type Mundo } from '../mundos'
import { type Cliente as Comum, criarClientes as criarComuns, textoDoBanco as textoComum } from './mundo'

/* Os mesmos clientes com outros costumes, e o dinheiro que entra sem ser de nenhum. */

export interface Cliente extends Comum {
  /** O que de fato retém, em percentuais do bruto, diga a nota o que disser. */
  retem?: readonly number[]
  /** Paga-se junto com os outros deste grupo. */
  grupo?: string
  /** Quem assina o Pix. */
  assina?: string
}

/** Quem cobra por uma tabela tem muitos clientes a dever o mesmo. */
const TABELA = [2800, 3500, 4200, 4800, 5000, 5600, 6500, 7200, 8000, 9600, 12000, 15000]
const RETENCOES = [
  ...[[], [1], [4.65], [5], [11], [1, 4.65], [1.5, 4.65], [11, 2], [11, 3], [11, 5]],
  ...[
    [11, 1, 4.65],
    [1, 4.65, 5],
    [11, 1, 4.65, 5],
  ],
]
const PESSOAS = [
  ...['ANTONIO JOSE FERREIRA', 'MARIA APARECIDA SOUZA', 'JOAO BATISTA LIMA', 'CARLOS EDUARDO PINTO'],
  ...['SANDRA REGINA MELO', 'PEDRO HENRIQUE ROCHA', 'LUCIA HELENA CAMPOS'],
]
/** Os clientes de cada grupo: num paga o primeiro deles, noutro uma empresa que ninguém cadastrou. */
const GRUPOS = [
  [0, 1, 2],
  [4, 5],
  [8, 9, 10],
  [12, 13, 14, 15],
  [18, 19],
]

function cobrar(cliente: Cliente, reais: number): void {
  for (const [i, contrato] of cliente.contratos.entries())
    contrato.valorCentavos = Math.round(reais * 100 * (i ? 0.4 : 1))
}

type Mudanca = (clientes: Cliente[], sorte: Sorteio) => void

const comTabela = (clientes: readonly Cliente[], sorte: Sorteio) => {
  for (const cliente of clientes) if (sorte.chance(0.5)) cobrar(cliente, sorte.um(TABELA))
}
const titular = (sorte: Sorteio, nome: string) => ({ nome, cnpj: limparDocumento(cnpjDeExemplo(sorte)) })

const MUDANCAS: Partial<Record<Mundo, Mudanca>> = {
  retencao(clientes, sorte) {
    for (const cliente of clientes) if (sorte.chance(0.65)) cliente.retem = sorte.um(RETENCOES)
    comTabela(clientes, sorte)
  },
  grupo(clientes, sorte) {
    comTabela(clientes, sorte)
    for (const [g, quais] of GRUPOS.entries()) {
      const [primeiro, ...outros] = quais.map(i => clientes[i]!) as [Cliente, ...Cliente[]]
      const { nome, cnpj, habito, contratos } = primeiro
      const pagador = g % 2 ? { nome, cnpj } : titular(sorte, `Grupo ${nome.split(' ').at(-1)} Participações S.A.`)
      for (const um of [primeiro, ...outros]) {
        Object.assign(um, {
          grupo: `g${g}`,
          pagador,
          habito,
          banco: sorte.um(['documento', 'nome', 'comeco'] as const),
        })
        um.contratos[0]!.diaVencimento = contratos[0]!.diaVencimento
      }
    }
  },
  administradora(clientes, sorte) {
    comTabela(clientes, sorte)
    const administradoras = ['Predial Administradora de Imóveis Ltda', 'Habitar Administração de Condomínios Ltda']
    const quais = administradoras.map(nome => titular(sorte, nome))
    // A segunda também é cliente: limpa-se o escritório dela.
    const [ultimo, ...condominios] = clientes.slice(0, 15).reverse() as [Cliente, ...Cliente[]]
    Object.assign(ultimo, { ...quais[1], banco: 'documento' })
    for (const [i, um] of condominios.entries()) {
      const banco = i % 2 ? 'documento' : sorte.um(['documento', 'nome'] as const)
      if (!um.nome.startsWith('Condomínio')) um.nome = `Condomínio ${um.nome.replace(/ (Ltda|S\.A\.)$/, '')}`
      Object.assign(um, { pagador: quais[i % 2], grupo: `a${i % 2}`, banco, retencoes: undefined, habito: 'no dia' })
      um.contratos[0]!.diaVencimento = 10
    }
  },
  boletos(clientes, sorte) {
    comTabela(clientes, sorte)
    for (const um of clientes) {
      if (sorte.chance(0.8)) um.banco = 'boleto'
      delete um.pagador
    }
  },
  textos(clientes, sorte) {
    for (const um of clientes) {
      cobrar(um, sorte.um(TABELA))
      um.assina = sorte.um(PESSOAS)
    }
  },
  pequena(clientes, sorte) {
    const [grande, ...outros] = clientes.slice(3, 8) as [Cliente, ...Cliente[]]
    const preco = sorte.um(TABELA)
    for (const um of outros) cobrar(um, sorte.um([1200, 1500, 1800, 2200, preco]))
    grande.contratos = Array.from({ length: 9 }, (_, i) => ({
      id: `${grande.id}-${i}`,
      valorCentavos: (i < 6 ? preco : preco + 700 * i) * 100,
      diaVencimento: i < 7 ? 10 : 20,
    }))
    clientes.splice(0, clientes.length, grande, ...outros)
  },
  emprestimos: comTabela,
}
export const MUNDOS = Object.keys(MUDANCAS) as Mundo[]

export function criarClientes(sorte: Sorteio, quantos: Parameters<typeof criarComuns>[1]): Cliente[] {
  const mudar = MUDANCAS[MUNDO]
  const clientes: Cliente[] = criarComuns(sorte, mudar ? 'todos' : quantos)
  mudar?.(clientes, sorte)
  return clientes
}

export function textoDoBanco(cliente: Cliente, dia: Dia, sorte: Sorteio): string {
  if (!cliente.assina) return textoComum(cliente, dia, sorte)
  const { nome, cnpj } = cliente.pagador ?? cliente
  return {
    documento: `PIX RECEBIDO ${cnpj}`,
    nome: `PIX RECEB ${normalizarTexto(nome).toUpperCase()}`.slice(0, 20).trim(),
    comeco: `PIX RECEBIDO ${cliente.assina}`,
    chave: 'PIX RECEBIDO',
    boleto: sorte.um(['CRED PIX QRCODE', 'PIX RECEBIDO', 'TED-CREDITO EM CONTA']),
  }[cliente.banco]
}

const DE_FORA = [
  ['PIX RECEBIDO MARCOS VINICIUS TORRES', 'aporte do sócio'],
  ['TED RECEBIDA MARCOS VINICIUS TORRES', 'aporte do sócio'],
  ['CRED EMPRESTIMO CAPITAL GIRO', 'empréstimo do banco'],
  ['RES APLIC AUT MAIS', 'resgate automático'],
  ['RESGATE CDB DI', 'resgate de aplicação'],
  ['RESTITUICAO RFB', 'restituição de tributo'],
  ['PIX RECEBIDO', 'venda de um carro usado'],
  ['DEPOSITO EM DINHEIRO', 'depósito do sócio'],
] as const

/** O que entra num mês sem ser de cliente nenhum, muitas vezes do valor que um deles paga. */
export function dinheiroDeFora(sorte: Sorteio) {
  if (MUNDO !== 'emprestimos' && MUNDO !== 'textos') return []
  return Array.from({ length: 5 }, () => {
    const [memo, como] = sorte.um(DE_FORA)
    const reais = /AUT|RESTITUICAO/.test(memo) ? sorte.inteiro(900_00, 15_000_00) / 100 : sorte.um(TABELA)
    return { memo, como, valorCentavos: Math.round(reais * 100), dia: sorte.inteiro(6, 24) }
  })
}
