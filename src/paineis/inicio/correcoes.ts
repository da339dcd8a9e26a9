import type { Dia } from '@/data/calendario/dias'

export interface Correcao {
  informacao: string
  antes: string
  depois: string
  desde: string
  fonte: string
}

/** O dia em que o sistema passou a calcular assim: quem só depois fez as primeiras contas nunca as teve de outro jeito. */
export const CORRIGIDO_EM: Dia = '2026-12-27'

/** Só o que a base legal data e as contas do sistema já seguem. */
export const correcoes: readonly Correcao[] = [
  {
    informacao: 'Retenção de PIS, COFINS e CSLL nas notas de serviço',
    antes: '4,65%: 0,65% de PIS, 3% de COFINS e 1% de CSLL.',
    depois: 'Só a CSLL, de 1%.',
    desde: 'Pagamentos feitos a partir de 01/01/2027.',
    fonte: 'Lei 10.833/2003, arts. 30 e 31; ADCT, art. 126, II',
  },
  {
    informacao: 'PIS e COFINS sobre o que a empresa fatura',
    antes: 'Entravam nos tributos do preço, pelo regime de cada empresa.',
    depois: 'Deixam de existir. A CBS e o IBS são destacados por fora do preço.',
    desde: '01/01/2027.',
    fonte: 'ADCT, art. 126, II',
  },
  {
    informacao: 'IBS nas notas de serviço',
    antes: 'Em 2026, 0,1% do estado, só para teste.',
    depois: '0,05% do estado e 0,05% do município.',
    desde: 'Notas de 01/01/2027 a 31/12/2028.',
    fonte: 'Lei Complementar 214/2025, arts. 343 e 344',
  },
  {
    informacao: 'ISS retido de empresa do Simples',
    antes: 'A alíquota efetiva do mês anterior ao do serviço.',
    depois: 'A alíquota efetiva do próprio mês do serviço.',
    desde: 'Serviços prestados a partir de 01/01/2027.',
    fonte: 'Lei Complementar 123/2006, art. 21, § 4º, I; Lei Complementar 227/2026, art. 169',
  },
  {
    informacao: 'Imposto de renda no salário',
    antes: 'Valia só a tabela do mês.',
    depois: 'Quem ganha até R$ 5.000,00 no mês não paga, e até R$ 7.350,00 paga menos.',
    desde: 'Pagamentos feitos a partir de 01/01/2026.',
    fonte: 'Lei 15.270/2025; Lei 9.250/1995, art. 3º-A',
  },
]

const ULTIMO_DIA: Dia = '2027-12-31'

interface Pedido {
  role: string | null | undefined
  hoje: string
  jaVisto: boolean
}

/** Um dia que não se lê não esconde o aviso. */
export const deveMostrarAvisoDeCorrecoes = ({ role, hoje, jaVisto }: Pedido): boolean =>
  role === 'Admin' && !jaVisto && !(/^\d{4}-\d{2}-\d{2}$/.test(hoje) && hoje > ULTIMO_DIA)

export const chaveDoAvisoDeCorrecoes = (orgId: string | null | undefined, uid: string | null | undefined): string =>
  `tarvo:aviso-correcoes-etapa0:v1:${orgId || '-'}:${uid || '-'}`
