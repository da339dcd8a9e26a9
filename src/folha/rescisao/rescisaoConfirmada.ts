import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { temDiaMarcado } from '@/cadastro/esocial/situacoes'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, estaEmRemessa, jaSaiuDinheiro } from '@/data/lancamentos/despesa'
import { dataDoPapel as dia, dinheiroDoPapel as reais } from '@/data/papel/blocos'
import { emLista } from '@/data/texto/basico'
import type { TermoDeRescisao as TermoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import type { EventoEsocial } from '@/esocial/tipos'
import { prazoDePagamentoDaRescisao } from './prazos'
import { type EntradaDaRescisao, saldoDasVerbas, type TermoDeRescisao, type VerbaDoTermo } from './termo'

export const COLECAO_RESCISOES = 'rescisoes'
export const ORIGEM_DA_RESCISAO = 'rescisao'
export const MENOR_MOTIVO_DE_DESFAZER = 10

export const PARTES_DO_LIQUIDO = ['custo', 'provisao'] as const
export type ParteDoLiquido = (typeof PARTES_DO_LIQUIDO)[number]

/** O retrato da conta a pagar, que o RH não lê. */
export interface ContaDaRescisao {
  id: string
  situacao: 'Paga' | 'Cancelada' | 'Pendente'
  pagaEm?: Dia | null
  /** O valor já não muda, ainda que não se tenha pago inteira: saiu uma parte, ou o banco está para a pagar. */
  valorPreso?: 'em parte' | 'no banco'
}

/** O que o termo daria hoje, quando já não é o que se confirmou. */
export interface MudouDepois {
  liquidoCentavos: number
  /** As de emprego que não havia ao confirmar. */
  garantias: string[]
  /** As horas em folgas que só depois se souberam: nenhum termo as paga sem que alguém as lance. */
  folgas?: string[]
}

/** Coleção `rescisoes`: uma por confirmação. Só o servidor a grava, e nunca a apaga. */
export interface Rescisao {
  id: string
  funcionarioId: string
  situacao: 'confirmada' | 'desfeita' | 'cancelada'
  dtDeslig: Dia
  origem: TermoCongelado<EntradaDaRescisao>
  /** O termo corrigido que vai ao governo; as contas a pagar continuam as do confirmado. */
  origemRetificada?: TermoCongelado<EntradaDaRescisao>
  termo: TermoDeRescisao
  contas: Partial<Record<ParteDoLiquido, ContaDaRescisao>>
  fichaAntes: { status: string | null; desligamentoEm: Dia | null }
  /** O que a saída desligou: só isto volta se ela for desfeita. Os turnos que saíram, até este dia, não voltam. */
  desligados: { escalas: string[]; biometria: string[]; publicadosAte?: Dia }
  /** O último dia ainda não tinha chegado: a rotina da manhã termina a saída. */
  aConcluir: boolean
  confirmadaEm: string
  confirmadaPor: string
  conferiuMesFechado?: boolean
  reintegracao?: object | null
  /** As garantias de emprego que se viram ao confirmar. */
  garantias?: string[]
  /** As folgas trabalhadas que então se conheciam. */
  folgas?: { data: Dia; minutos: number }[]
  /** Escreve-o a rotina da manhã, até dois meses depois da saída. */
  mudouDepois?: MudouDepois | null
  desfeitaEm?: string
  desfeitaPor?: string
  motivoDeDesfazer?: string
}

export const idDaContaDaRescisao = (rescisaoId: string, parte: ParteDoLiquido): string =>
  `rescisao_${rescisaoId.trim()}_${parte}`

export function partesDoIdDaConta(id: string): { rescisaoId: string; parte: ParteDoLiquido } | null {
  const [, rescisaoId, parte] = /^rescisao_(.+)_(custo|provisao)$/.exec(id) ?? []
  return rescisaoId ? { rescisaoId, parte: parte as ParteDoLiquido } : null
}

const PROVISIONADAS = ['decimo', 'ferias-venc', 'ferias-venc-terco', 'ferias-prop', 'ferias-prop-terco']
/** Adiantaram o que a provisão paga. */
const DESCONTOS_DA_PROVISAO = ['decimo-adiant', 'decimo-pago', 'ferias-pagas']

export interface ReparticaoDoLiquido {
  custoCentavos: number
  provisaoCentavos: number
  provisaoBrutaCentavos: number
  custoBrutoCentavos: number
  descontosCentavos: number
  explicacao: string
}

const SITUACOES = { Pago: 'Paga', Cancelada: 'Cancelada', Pendente: 'Pendente' } as const

function valorPreso(despesa: Despesa): Pick<ContaDaRescisao, 'valorPreso'> {
  // O que não se cobrou também não chegou à pessoa.
  if (despesa.status === 'Pago' && !despesa.descontoCentavos) return {}
  if (jaSaiuDinheiro(despesa)) return { valorPreso: 'em parte' }
  return estaEmRemessa(despesa) ? { valorPreso: 'no banco' } : {}
}

export function retratoDaConta(despesa: Despesa): ContaDaRescisao {
  const situacao = SITUACOES[despesa.status] ?? 'Pendente'
  const pagaEm = (situacao === 'Paga' && despesa.dataPagamento) || null
  return { id: despesa.id, situacao, pagaEm, ...valorPreso(despesa) }
}

type VerbaARepartir = Pick<VerbaDoTermo, 'id' | 'tipo' | 'centavos' | 'provisionadoCentavos'>

function somarPartes(verbas: readonly VerbaARepartir[]) {
  const soma = { provisao: 0, custo: 0, naoFormado: 0, daProvisao: 0, doCusto: 0 }
  for (const { id, tipo, centavos, provisionadoCentavos: formado } of verbas) {
    const valor = Math.abs(centavos)
    if (tipo === 'desconto') soma[DESCONTOS_DA_PROVISAO.includes(id) ? 'daProvisao' : 'doCusto'] += valor
    else if (!PROVISIONADAS.includes(id)) soma.custo += valor
    else {
      const parte = Number.isInteger(formado) ? Math.min(valor, Math.max(0, formado!)) : valor
      soma.provisao += parte
      soma.custo += valor - parte
      soma.naoFormado += valor - parte
    }
  }
  return soma
}

/** Quanto do líquido é custo novo, e quanto a provisão mensal já levou ao resultado. Nula se as contas não fecham. */
export function reparticaoDoLiquido(verbas: readonly VerbaARepartir[], liquido: number): ReparticaoDoLiquido | null {
  if (!Array.isArray(verbas) || ![liquido, ...verbas.map(verba => verba?.centavos)].every(Number.isInteger)) return null
  const soma = somarPartes(verbas)
  const provisao = soma.provisao - soma.daProvisao
  const custo = soma.custo - soma.doCusto
  if (provisao + custo !== liquido) return null
  const brutos = {
    provisaoBrutaCentavos: soma.provisao,
    custoBrutoCentavos: soma.custo,
    descontosCentavos: soma.daProvisao + soma.doCusto,
  }
  if (liquido <= 0) {
    const explicacao = 'O líquido do termo é zero ou negativo: não há conta a pagar.'
    return { ...brutos, custoCentavos: 0, provisaoCentavos: 0, explicacao }
  }
  const provisaoCentavos = Math.min(liquido, Math.max(0, provisao))
  const custoCentavos = liquido - provisaoCentavos
  const explicacao = [
    `Do líquido de ${reais(liquido)}, ${reais(provisaoCentavos)} são férias e 13º que a provisão mensal da folha já levou ao resultado (uso da provisão — fora da DRE, para não contar duas vezes) e ${reais(custoCentavos)} são custo novo (saldo, aviso, indenizações`,
    soma.naoFormado > 0 &&
      `, e ${reais(soma.naoFormado)} de férias e 13º dos avos do mês da saída e do aviso projetado, que a provisão não formou`,
    '), já descontados INSS, IRRF e os outros descontos.',
    provisao < 0 && ` O 13º já adiantado passou da parte da provisão: ${reais(-provisao)} saíram da parte custo.`,
    custo < 0 && ` Os descontos passaram da parte custo: ${reais(-custo)} saíram da parte da provisão.`,
  ]
  return { ...brutos, custoCentavos, provisaoCentavos, explicacao: explicacao.filter(Boolean).join('') }
}

export function vencimentoDaRescisao(desligamento: Dia, pagamentoEm?: Dia | null) {
  const { pagarAteISO, frase } = prazoDePagamentoDaRescisao(desligamento)
  if (!ehDiaIso(pagamentoEm)) return { vencimento: pagarAteISO, doPrazoLegal: true, frase }
  const atraso =
    pagarAteISO && pagamentoEm > pagarAteISO
      ? ` — DEPOIS do prazo legal (${diaBr(pagarAteISO)}), o que custa a multa de um salário do art. 477 §8º`
      : ''
  return {
    vencimento: pagamentoEm,
    doPrazoLegal: false,
    frase: `Vence em ${diaBr(pagamentoEm)} (o dia do pagamento informado)${atraso}.`,
  }
}

export const PAGAMENTO_INVALIDO = 'O dia do pagamento não é um dia válido (ou é antes do último dia trabalhado).'

export const contasDaRescisao = (rescisao: Pick<Rescisao, 'contas'> | null | undefined): ContaDaRescisao[] =>
  PARTES_DO_LIQUIDO.flatMap(parte => rescisao?.contas?.[parte] ?? [])

export const saiuDinheiro = ({ situacao, valorPreso }: ContaDaRescisao): boolean =>
  situacao === 'Paga' || valorPreso === 'em parte'

function travaDaConta(conta: ContaDaRescisao): string | null {
  if (saiuDinheiro(conta)) return 'a conta a pagar da rescisão já foi paga (ou teve dinheiro saindo)'
  return conta.valorPreso ? 'a conta a pagar da rescisão está num arquivo de remessa do banco' : null
}

export const rescisaoPaga = (rescisao: Pick<Rescisao, 'contas' | 'situacao'>): boolean =>
  rescisao.situacao === 'confirmada' && contasDaRescisao(rescisao).some(({ situacao }) => situacao === 'Paga')

/** A pessoa foi reintegrada antes de o dinheiro sair: o que a rescisão levava volta a ser da folha. */
export const rescisaoSemEfeito = (rescisao: Pick<Rescisao, 'contas' | 'situacao' | 'reintegracao'>): boolean =>
  !!rescisao.reintegracao && !rescisaoPaga(rescisao)

/** O que ela leva está acertado, e já não leva mais nada: o dinheiro saiu ou, concluída a saída, não há nenhum a sair. */
export const rescisaoAcertada = (
  rescisao: Pick<Rescisao, 'contas' | 'situacao' | 'aConcluir' | 'reintegracao'>,
): boolean =>
  rescisaoPaga(rescisao) ||
  (rescisao.situacao === 'confirmada' &&
    !rescisao.aConcluir &&
    !rescisaoSemEfeito(rescisao) &&
    !contasDaRescisao(rescisao).length)

/** A que ainda se pode corrigir: não saiu dinheiro nenhum, nem o banco está para o pagar. */
export const liquidoPorPagar = (rescisao: Pick<Rescisao, 'contas' | 'situacao'>): boolean =>
  rescisao.situacao === 'confirmada' && !contasDaRescisao(rescisao).some(conta => travaDaConta(conta))

/** Vazio se nada mudou. */
export function fraseDoQueMudou(rescisao: Rescisao, mudou: MudouDepois | null | undefined): string {
  if (!mudou) return ''
  const { liquidoCentavos, garantias, folgas = [] } = mudou
  const confirmado = rescisao.termo.liquidoCentavos
  const porPagar = liquidoPorPagar(rescisao)
  const valores = `Depois da confirmação mudou o que o termo conta: daria ${reais(liquidoCentavos)}, e a conta é de ${reais(confirmado)}`
  return [
    liquidoCentavos !== confirmado &&
      `${valores}${porPagar ? '. Refaça o termo.' : '; a diferença se acerta à parte.'}`,
    folgas.length > 0 &&
      `Depois da confirmação soube-se de trabalho em folgas que o termo não paga: ${emLista(folgas)}${porPagar ? '. Refaça o termo.' : '; acerta-se à parte.'}`,
    garantias.length > 0 &&
      `Depois da confirmação começou uma garantia de emprego (${garantias.join('; ')}): confira com o jurídico.`,
  ]
    .filter(Boolean)
    .join(' ')
}

export function situacaoDaContaDaRescisao(
  rescisao: Pick<Rescisao, 'contas'>,
): { paga: boolean; aberta: boolean; texto: string } | null {
  const contas = contasDaRescisao(rescisao)
  if (!contas.length) return null
  const pagas = contas.filter(saiuDinheiro)
  const aberta = contas.some(({ situacao }) => situacao !== 'Paga' && situacao !== 'Cancelada')
  if (!pagas.length) return { paga: false, aberta, texto: `${aberta ? 'pendente' : 'cancelada'} no Contas a Pagar` }
  const ultima = pagas
    .flatMap(({ pagaEm }) => pagaEm || [])
    .sort()
    .at(-1)
  const em = ultima ? ` em ${diaBr(ultima)}` : ''
  return {
    paga: true,
    aberta,
    texto: aberta ? `parte paga${em}; o resto ainda está pendente no Contas a Pagar` : `paga${em}`,
  }
}

const VERBAS_DE = {
  /** O que a folha do mês, com a pessoa de volta, torna a pagar; também o que ela torna a descontar, como o vale e os planos. */
  dias: /^(saldo|hora-extra|noturno|faltas|ferias-dif|salario-familia|(lanc|desc)-.+)$/,
  decimo: /^decimo/,
  ferias: /^ferias-(venc|dobro|prop|pagas)/,
}

export const deixouDeValer = ({ situacao, reintegracao }: Rescisao): boolean =>
  situacao === 'cancelada' || !!reintegracao

/**
 * O que já pagou disto cada termo que deixou de valer. Com a pessoa de volta, outro pagamento torna a levá-lo, e só as pessoas sabem se
 * ela devolveu o dinheiro: nada se desconta sozinho.
 */
export const pagoEmTermosSemEfeito = (rescisoes: readonly Rescisao[], oQue: keyof typeof VERBAS_DE) =>
  rescisoes.filter(deixouDeValer).flatMap(rescisao => {
    const { dtDeslig, termo } = rescisao
    const centavos = saldoDasVerbas(termo.verbas.filter(({ id }) => VERBAS_DE[oQue].test(id)))
    const contas = contasDaRescisao(rescisao)
    if (centavos <= 0 || !contas.some(saiuDinheiro)) return []
    const inteiro = contas.every(({ situacao, valorPreso }) => situacao === 'Paga' && !valorPreso)
    return { dtDeslig, valor: `${inteiro ? '' : 'até '}${reais(centavos)}` }
  })

const EM_VOO: Partial<Record<string, string>> = {
  aguardando_dependencia: 'aprovado e esperando outro evento',
  na_fila: 'aprovado e na fila para o governo',
  enviado: 'a caminho do governo',
  aceito: 'aceito pelo governo',
}

interface Travas {
  rescisao: Pick<Rescisao, 'situacao' | 'dtDeslig' | 'reintegracao'> | null
  contas?: readonly ContaDaRescisao[]
  eventos?: readonly Omit<EventoEsocial, 'id'>[]
}

const travaDasContas = ({ contas = [] }: Travas): string | undefined =>
  contas.flatMap(conta => travaDaConta(conta) ?? [])[0]

const situacaoEmVoo = ({ rescisao, eventos = [] }: Travas): string | undefined =>
  eventos
    .filter(({ codigo, ambiente }) => codigo === 'S-2299' && ambiente === 'producao')
    .find(
      evento => EM_VOO[evento.situacao] && !temDiaMarcado(evento) && evento.entrada?.dtDeslig === rescisao?.dtDeslig,
    )?.situacao

export interface Permissao {
  pode: boolean
  porque: string | null
}

const PODE: Permissao = { pode: true, porque: null }
const nao = (porque: string): Permissao => ({ pode: false, porque })

export function podeMudarOTermo(travas: Travas): Permissao {
  if (travas.rescisao?.situacao !== 'confirmada') return PODE
  const conta = travaDasContas(travas)
  const voo = situacaoEmVoo(travas)
  if (conta)
    return nao(
      `Este desligamento já foi confirmado e ${conta}: o termo não muda mais por aqui. Se uma verba estava errada, a correção vai ao eSocial pela retificação do S-2299 (botão "Retificar o desligamento no eSocial", nesta mesma tela) e a diferença se acerta com a pessoa à parte.`,
    )
  if (!voo) return PODE
  const saida =
    voo === 'aceito'
      ? 'Corrija pela retificação do S-2299 (botão "Retificar o desligamento no eSocial", nesta tela).'
      : 'Espere o retorno do governo e, se precisar, retifique o S-2299 depois de aceito.'
  return nao(
    `Este desligamento já foi confirmado e o S-2299 está ${EM_VOO[voo]}: o termo não muda mais por aqui. ${saida}`,
  )
}

export function podeDesfazer(travas: Travas): Permissao {
  const { rescisao } = travas
  if (!rescisao) return nao('Não há desligamento confirmado para esta pessoa.')
  if (rescisao.situacao === 'desfeita') return nao('Esta confirmação já foi desfeita.')
  if (rescisao.situacao !== 'confirmada')
    return nao('Este desligamento foi cancelado no eSocial (a exclusão do S-2299 foi aceita).')
  if (rescisao.reintegracao)
    return nao('A pessoa foi reintegrada (S-2298 aceito): a rescisão fica no histórico, como o eSocial manda.')
  const conta = travaDasContas(travas)
  const voo = situacaoEmVoo(travas)
  if (conta)
    return nao(
      `Não dá para desfazer: ${conta}. O dinheiro já saiu — se a pessoa vai continuar, o caminho é a reintegração (S-2298) na Central do eSocial → Pessoas, e a devolução se combina com o contador.`,
    )
  if (!voo) return PODE
  return nao(
    voo === 'aceito'
      ? 'Não dá para desfazer: o desligamento já foi ACEITO pelo eSocial. Se ele não teve efeito (sem saque do FGTS nem seguro), use "Cancelar o desligamento" na Central do eSocial → Pessoas — o aceite da exclusão também cancela esta rescisão e a conta a pagar. Se teve efeito, o caminho é a reintegração (S-2298).'
      : `Não dá para desfazer: o desligamento no eSocial está ${EM_VOO[voo]}. Espere o retorno do governo; depois, "Cancelar o desligamento" na Central do eSocial → Pessoas.`,
  )
}

interface Confirmacao {
  nome: string
  dtDeslig: Dia
  /** Ainda tem trabalho por fazer: só a rotina da manhã, depois do último dia, a tira do posto e do relógio. */
  aConcluir: boolean
  liquidoCentavos: number
  reparticao: ReparticaoDoLiquido | null
  vencimento: Dia
  ambiente: AmbienteDoEsocial
}

function previaDaConta({ liquidoCentavos, reparticao, vencimento }: Confirmacao): string {
  if (liquidoCentavos <= 0) return 'O líquido do termo é zero ou negativo: não nasce conta a pagar.'
  const { custoCentavos = 0, provisaoCentavos = 0 } = reparticao ?? {}
  const total = `${reais(liquidoCentavos)} (o líquido do termo), vencendo em ${dia(vencimento)}`
  if (custoCentavos > 0 && provisaoCentavos > 0)
    return `Nascem no Contas a Pagar duas contas que somam ${total}: ${reais(custoCentavos)} de custo da rescisão e ${reais(provisaoCentavos)} de férias e 13º, que são uso da provisão (a provisão mensal já levou esse custo ao resultado — assim ele não conta duas vezes).`
  const daProvisao = ' — toda ela férias e 13º, uso da provisão (fora do resultado, que já os teve pela provisão)'
  return `Nasce no Contas a Pagar a conta de ${total}${provisaoCentavos > 0 ? daProvisao : ''}.`
}

export const primeiroNomeDeQuemSai = (nome: string): string => nome.trim().split(/\s+/)[0] || 'A pessoa'

export function previaDaConfirmacao(confirmacao: Confirmacao) {
  const { dtDeslig, aConcluir, ambiente } = confirmacao
  const nome = primeiroNomeDeQuemSai(confirmacao.nome)
  const ultimo = dia(dtDeslig)
  return {
    ficha: aConcluir
      ? `A ficha de ${nome} ganha a saída prevista para ${ultimo}, com o motivo; até lá a situação não muda.`
      : `A ficha de ${nome} passa a "Desligado" com o último dia ${ultimo} e o motivo; a folha dos meses seguintes não a leva mais.`,
    escala: aConcluir
      ? `${nome} segue na escala e no relógio até ${ultimo}; no dia seguinte, a rotina da manhã tira a lotação e o rosto.`
      : `${nome} sai da escala e do relógio agora (a lotação e o rosto ficam anotados, para voltar se a confirmação for desfeita).`,
    conta: previaDaConta(confirmacao),
    esocial:
      ambiente === 'desligado'
        ? 'O eSocial desta empresa está desligado: nada vai ao governo (o desligamento vale assim mesmo).'
        : `Nasce o rascunho do desligamento (S-2299) na Central do eSocial${ambiente === 'producao' ? '' : ' (no ambiente de teste)'}. Ele só vai ao governo depois de aprovado lá.`,
  }
}
