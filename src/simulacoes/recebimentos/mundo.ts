import type { Dia } from '@/data/calendario/dias'
import { cnpjDeExemplo } from '@/data/demonstracao/numeros'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { normalizarTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type { Contrato } from '@/faturamento/tipos'

/* Os clientes de uma empresa comum: o que devem por mês, como costumam pagar e o que o banco deles escreve. */

const NOMES =
  `Condomínio Edifício Jardim das Acácias|Condomínio Edifício Jardim América|Condomínio Residencial Vila Nova|Condomínio Edifício Comercial Atlântico
Colégio Santa Mônica Ltda|Hospital São Lucas S.A.|Supermercados Bom Preço Ltda|Transportadora Rio Branco Ltda|Metalúrgica Andrade Ltda|Clínica Vida Plena Ltda
Shopping Center Norte Sul S.A.|Faculdade Integrada do Vale|Auto Posto Estrela Ltda|Laboratório Central de Análises|Construtora Horizonte Ltda|Indústria de Papel Serrana
Condomínio Parque das Águas|Condomínio Edifício Solar da Serra|Banco de Sangue Regional|Hotel Beira Mar Ltda|Cooperativa Agrícola União|Distribuidora Três Irmãos
Associação Comercial do Centro|Escola Pequeno Príncipe Ltda|Frigorífico Boa Carne S.A.|Têxtil Fio de Ouro Ltda|Gráfica Moderna Ltda|Concessionária Via Leste
Igreja Batista da Esperança|Clube Recreativo Ipiranga`.split(/[|\n]/)
/** Dois cobram o mesmo que outro de nome parecido; há medidos, de dois contratos, e cujas contas outro paga. */
const DE_POUCOS = [0, 1, 2, 8, 9, 16, 17, 22, 25, 27, 28, 29]
const COBRAM_O_MESMO = [
  [1, 0],
  [5, 4],
  [9, 8],
  [17, 16],
  [18, 16],
] as const

const RETENCOES: Record<string, Contrato['retencoes']> = {
  pcc: { pccRetido: true, pccPct: 4.65, pccPela: 'lei' },
  inss: { inssRetido: true, inssPct: 11 },
  iss: { issRetido: true, issPct: 5 },
}
const AS_TRES = { ...RETENCOES.pcc, ...RETENCOES.inss, ...RETENCOES.iss }

/** Paga no dia, ou a estes dias dele; ou varia. */
export type Habito = 'no dia' | 'varia' | 3 | 10 | 25 | 40

interface Titular {
  nome: string
  cnpj: string
}

export interface Cliente extends Titular {
  id: string
  medido: boolean
  contratos: { id: string; valorCentavos: number; diaVencimento: number }[]
  retencoes: Contrato['retencoes']
  habito: Habito
  banco: keyof typeof NO_BANCO
  /** Outra empresa do grupo: um cliente, ou uma que ninguém cadastrou. */
  pagador?: Titular & { clienteId?: string }
}

const semAcentos = (nome: string) =>
  normalizarTexto(nome)
    .replace(/[^a-z ]/g, '')
    .toUpperCase()

/** O que o banco escreve de quem paga: dois nunca o dizem. */
const NO_BANCO = {
  documento: ({ cnpj, nome }: Titular) => `PIX RECEBIDO ${cnpj} ${semAcentos(nome).slice(0, 18)}`,
  nome: ({ nome }: Titular) => `TED RECEBIDA ${semAcentos(nome).slice(0, 20)}`,
  comeco: ({ nome }: Titular, dia: Dia) =>
    `RECEB PIX ${semAcentos(nome).slice(0, 12)} ${dia.slice(8)}/${dia.slice(5, 7)}`,
  chave: (_: Titular, dia: Dia, sorte: Sorteio) =>
    `PIX RECEBIDO E${sorte.digitos(8)}${dia.replaceAll('-', '')}${sorte.digitos(10)}`,
  boleto: (_: Titular, __: Dia, sorte: Sorteio) => `LIQUIDACAO DE COBRANCA ${sorte.digitos(8)}`,
}

export const textoDoBanco = ({ banco, pagador, ...proprio }: Cliente, dia: Dia, sorte: Sorteio): string =>
  NO_BANCO[banco](pagador ?? proprio, dia, sorte).trim()

/** Um deles, tanto mais vezes quanto mais pesa. */
export const sortear = <T>(sorte: Sorteio, pesos: readonly (readonly [T, number])[]): T =>
  sorte.um(pesos.flatMap(([qual, peso]) => Array<T>(peso).fill(qual)))

export function criarClientes(sorte: Sorteio, quantos: 'todos' | 'poucos'): Cliente[] {
  const valores = NOMES.map(() => sorte.inteiro(38, 620) * 100_00 + sorte.um([0, 0, 0, sorte.inteiro(0, 99_99)]))
  for (const [um, outro] of COBRAM_O_MESMO) valores[um] = valores[outro]!
  const clientes = NOMES.map((nome, i): Cliente => {
    const [dia, valor] = [sorte.um([5, 10, 10, 10, 15, 20, 25]), valores[i]!]
    const doisContratos = i >= 25 && i < 28
    return {
      id: `c${i}`,
      nome,
      cnpj: limparDocumento(cnpjDeExemplo(sorte)),
      medido: i >= 22 && i < 25,
      contratos: [
        { id: `k${i}a`, valorCentavos: valor, diaVencimento: dia },
        ...(doisContratos
          ? [{ id: `k${i}b`, valorCentavos: i === 27 ? valor : Math.round(valor * 0.4), diaVencimento: dia }]
          : []),
      ],
      retencoes: sorte.um([undefined, undefined, RETENCOES.pcc, RETENCOES.inss, RETENCOES.iss, AS_TRES]),
      habito: sortear<Habito>(sorte, [
        ['no dia', 55],
        [3, 14],
        [10, 10],
        [25, 10],
        [40, 4],
        ['varia', 7],
      ]),
      banco: sortear<Cliente['banco']>(sorte, [
        ['documento', 30],
        ['nome', 28],
        ['chave', 20],
        ['boleto', 10],
        ['comeco', 12],
      ]),
    }
  })
  const [doGrupo, pagaPorOutro, deFora] = [clientes[2]!, clientes[28]!, clientes[29]!]
  pagaPorOutro.pagador = { ...doGrupo, clienteId: doGrupo.id }
  deFora.pagador = { nome: 'Holding Participações Delta S.A.', cnpj: limparDocumento(cnpjDeExemplo(sorte)) }
  return quantos === 'todos' ? clientes : DE_POUCOS.map(i => clientes[i]!)
}
