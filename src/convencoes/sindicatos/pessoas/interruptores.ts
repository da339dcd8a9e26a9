/*
 * Describes each switch: its names, the function that computes its change, and the confirmation
 * for comparing, turning on and turning off. The panel picks a description by switch and action
 * and calls it with a Momento, so the texts are built at the click with the current month and
 * rows. Small helpers assemble paragraphs, bullets and counts, and the counts reuse the tests in
 * PERGUNTAS. Nothing here saves or asks; it only returns text and hands over the change functions.
 */
import type { PedidoDeConfirmacao } from '@/data/ui/janelas/perguntas'
import {
  type Interruptor,
  type MudancaDasChaves,
  mudarAbrangencia,
  mudarCategoriaPorEmpresa,
  mudarChave,
  mudarSoma,
  mudarVariosAcordos,
  type PedidoDeMudanca,
} from '../../regua/chaves'
import { PERGUNTAS, type Teste } from './filtrosDasPessoas'
import type { LinhaDaPessoa } from './linhasDasPessoas'

export type AcaoDoInterruptor = PedidoDeMudanca['acao']

export interface Momento {
  /** MM/AAAA. */
  mes: string
  /**
   * All the rows of the tab, not the filtered ones, so the counts do not depend on what the user
   * is looking at.
   */
  linhas: readonly LinhaDaPessoa[]
  /**
   * Read only when the sum is being turned off, to warn that the several agreements stop with it.
   */
  variosAcordosLigados: boolean
}

export interface Passo extends PedidoDeConfirmacao {
  /**
   * The message for after the save; the panel removes it before opening the dialog.
   */
  feito: string
}

/**
 * Extending the Record makes the compiler demand a step for each action, so a switch cannot lack
 * one of them.
 */
interface DescricaoDoInterruptor extends Record<AcaoDoInterruptor, (momento: Momento) => Passo> {
  nome: string
  oQueFaz: string
  oQueSeFazia: string
  mudar: (pedido: PedidoDeMudanca) => MudancaDasChaves
}

/**
 * Takes a whole entry of PERGUNTAS and ignores its label. The number equals the rows that the same
 * filter would show when used alone.
 */
const quantas = ({ linhas }: Momento, [, teste]: [string, Teste]) => linhas.filter(teste).length
/**
 * False entries are dropped before joining, so a conditional paragraph can be written as condition
 * && text without leaving a blank gap.
 */
const paragrafos = (...textos: (string | false)[]) => textos.filter(Boolean).join('\n\n')
/**
 * False entries vanish together with their bullet: two texts with a false between them give two
 * lines.
 */
const itens = (...textos: (string | false)[]) => textos.flatMap(texto => (texto ? `• ${texto}` : [])).join('\n')
/**
 * Completes a sentence begun by the caller, such as "Vale" or "O dinheiro muda", and brings its
 * own full stop.
 */
const daquiEmDiante = ({ mes }: Momento) =>
  `a partir desta competência (${mes}); os meses de antes ficam como foram calculados e pagos.`

/**
 * The first call fixes a switch's texts; the function it returns receives the Momento later, so
 * the month is the one at the click. No counts are shown, since comparing changes no values.
 */
const comparar =
  (titulo: string, feito: string, oQueMostra: string, depois: string) =>
  ({ mes }: Momento): Passo => ({
    titulo,
    feito,
    tom: 'info',
    confirmar: 'Começar',
    cancelar: 'Agora não',
    mensagem: paragrafos(`A partir desta competência (${mes}), ${oQueMostra}`, depois),
  })
/**
 * Spread at the start of each step so that a later property can replace a default, as the main key
 * does with confirmar.
 */
const LIGAR = { tom: 'atencao', confirmar: 'Ligar', cancelar: 'Agora não' } as const
const DESLIGAR = { tom: 'atencao', confirmar: 'Desligar', cancelar: 'Manter ligada' } as const

/**
 * Pairs each label with the flag that porTema reads from a money comparison. A theme added here
 * appears in the messages of both the sum and the several agreements.
 */
const TEMAS = [
  ['Benefício (VR, VA, VT)', 'mudaBeneficio'],
  ['Piso da folha', 'mudaPiso'],
  ['Adicionais (noturno, hora extra, 12x36)', 'mudaAdicionais'],
  ['Reajuste salarial', 'mudaReajuste'],
  ['Garantias de emprego', 'mudaGarantias'],
] as const

/**
 * A person with no comparison for the rule is not counted. Someone who changes in two themes
 * counts in both lines, so the lines may add up to more than the number of people.
 */
const porTema = ({ linhas }: Momento, regra: 'soma' | 'variosAcordos') =>
  TEMAS.map(([rotulo, tema]) => `${rotulo}: ${linhas.filter(({ dinheiro }) => dinheiro[regra]?.[tema]).length}`)

/**
 * Serves the two rules whose questions include instrumento, esocial and dinheiro. deQue completes
 * "Mudam de", and the three counts can overlap, because one person may change in all of them.
 */
const quemTroca = (momento: Momento, regra: 'porEmpresa' | 'abrangencia', deQue: string) =>
  paragrafos(
    itens(
      `Mudam de ${deQue}: ${quantas(momento, PERGUNTAS[regra].instrumento)}`,
      `Mudam de sindicato no eSocial (S-2200/S-2206): ${quantas(momento, PERGUNTAS[regra].esocial)}`,
      `Mudam no dinheiro (benefício, piso ou adicionais): ${quantas(momento, PERGUNTAS[regra].dinheiro)}`,
    ),
    `Vale ${daquiEmDiante(momento)} Os eventos já aceitos no eSocial não mudam.`,
  )

/**
 * The main switch, on which the optional ones depend: while it is off for the month, the panel
 * shows them as having no effect.
 */
const chave: DescricaoDoInterruptor = {
  nome: 'Chave dos sindicatos',
  oQueFaz: 'A régua decide a convenção de cada pessoa, no eSocial e no dinheiro.',
  oQueSeFazia: 'mudar a chave',
  mudar: mudarChave,
  comparar: comparar(
    'Começar a comparação',
    'Comparação começada.',
    'o sistema compara o sindicato que o eSocial leva hoje com o da régua, pessoa a pessoa. Nada muda no eSocial agora.',
    'Depois de uma competência inteira comparada, a chave pode virar: o eSocial passa a ler o sindicato de cada pessoa.',
  ),
  // The counts use the tests of the filters named in aviso. Those filter names are typed by hand,
  // so renaming one in ROTULOS_DAS_PERGUNTAS means changing it here too.
  ligar: momento => ({
    ...LIGAR,
    titulo: 'Virar a chave dos sindicatos',
    confirmar: 'Virar a chave',
    feito: 'Chave ligada: o eSocial passa a ler o sindicato de cada pessoa pela régua.',
    mensagem: paragrafos(
      'A partir de agora, a régua decide a convenção de cada pessoa — a da função, no município do posto, anexada à empresa, e a exceção manual quando houver — no eSocial e no dinheiro:',
      itens(
        `eSocial: a admissão (S-2200) e a alteração contratual (S-2206) levam o sindicato pela régua. ${quantas(momento, PERGUNTAS.esocial.muda)} pessoa(s) mudam de sindicato. Os eventos já aceitos não mudam.`,
        `Benefício (VR, VA, VT): ${quantas(momento, PERGUNTAS.dinheiro.beneficio)} pessoa(s) passam para a política da convenção delas.`,
        `Piso da folha: ${quantas(momento, PERGUNTAS.dinheiro.piso)} pessoa(s) passam a ser conferidas pelo piso da tabela da convenção.`,
        `Adicionais (noturno, hora extra, divisor do 12x36): ${quantas(momento, PERGUNTAS.dinheiro.adicionais)} pessoa(s) passam aos da convenção.`,
      ),
      `O dinheiro muda ${daquiEmDiante(momento)}`,
    ),
    aviso: 'Confira antes a aba Pessoas com os filtros "O eSocial mudaria" e "Dinheiro".',
  }),
  // Turning off needs no Momento, because the text carries neither a month nor counts.
  desligar: () => ({
    ...DESLIGAR,
    titulo: 'Desligar a chave dos sindicatos',
    feito: 'Chave desligada.',
    mensagem:
      'O eSocial volta a levar o sindicato de sempre (o da ficha, depois o padrão da empresa), e o benefício, o piso e os adicionais voltam ao de antes (categoria do cargo, município do posto e Parâmetros DP). Os eventos já enviados e os meses já fechados não mudam.',
  }),
}

/**
 * Concerns those who follow a company agreement. The union sent to eSocial stays the agreement's,
 * which is why the texts speak only of money and guarantees.
 */
const soma: DescricaoDoInterruptor = {
  nome: 'Soma do acordo com a convenção',
  oQueFaz: 'A convenção da categoria cobre o que o acordo da empresa não trata.',
  oQueSeFazia: 'mudar a soma',
  mudar: mudarSoma,
  comparar: comparar(
    'Começar a comparação da soma',
    'Comparação da soma começada.',
    'a aba Pessoas mostra, para quem segue um acordo da empresa, o que muda quando a convenção da categoria cobre o que o acordo não trata.',
    'Nada muda de valor agora. Depois de uma competência inteira comparada, a soma pode ser ligada.',
  ),
  // The opening number counts each person once if any theme changes, while the lines below count
  // by theme. One person with a new benefit and a new wage floor gives 1 above and 1 in each of
  // those two lines.
  ligar: momento => ({
    ...LIGAR,
    titulo: 'Ligar a soma do acordo com a convenção',
    confirmar: 'Ligar a soma',
    feito: 'Soma ligada.',
    mensagem: paragrafos(
      `O acordo continua valendo no que trata; a convenção da categoria no local passa a cobrir o resto. ${quantas(momento, PERGUNTAS.dinheiro.soma)} pessoa(s) mudam:`,
      itens(...porTema(momento, 'soma')),
      `Vale ${daquiEmDiante(momento)} O sindicato no eSocial continua o do acordo.`,
    ),
    aviso: 'Confira antes a aba Pessoas com o filtro "Dinheiro" → "A soma mudaria".',
  }),
  // When the several agreements are off, the second paragraph is false and paragrafos leaves it
  // out. When they are on, the user learns that they stop as well and return only with the sum.
  desligar: ({ variosAcordosLigados }) => ({
    ...DESLIGAR,
    titulo: 'Desligar a soma',
    feito: 'Soma desligada.',
    mensagem: paragrafos(
      'Quem segue um acordo volta a seguir só o acordo: o que vinha da convenção (benefício, piso, adicionais, reajuste, garantias) volta à conta de antes. Os meses já fechados não mudam.',
      variosAcordosLigados &&
        'Os vários acordos também param de valer (eles dependem da soma): quem tem mais de um acordo volta a seguir só o primeiro. Ligue a soma de novo para eles voltarem.',
    ),
  }),
}

/**
 * The switch is called categoriaPorEmpresa, but its questions and its money comparison are stored
 * under porEmpresa, so the two names are not interchangeable as keys.
 */
const categoriaPorEmpresa: DescricaoDoInterruptor = {
  nome: 'Categoria por empresa',
  oQueFaz: 'A mesma função pode ser de outra categoria em cada empresa.',
  oQueSeFazia: 'mudar a categoria por empresa',
  mudar: mudarCategoriaPorEmpresa,
  comparar: comparar(
    'Começar a comparação por empresa',
    'Comparação por empresa começada.',
    'a aba Pessoas mostra, para quem tem a função em outra categoria na sua empresa, o que muda quando essa categoria passar a valer.',
    'Nada muda agora. Depois de uma competência inteira comparada, ela pode ser ligada.',
  ),
  // The first number is everyone with a line for their company; the bullets count who would really
  // change, so they may be smaller.
  ligar: momento => ({
    ...LIGAR,
    titulo: 'Ligar a categoria por empresa',
    feito: 'Categoria por empresa ligada.',
    mensagem: paragrafos(
      `Quem tem a função em outra categoria na sua empresa passa a seguir a convenção dessa categoria. ${quantas(momento, PERGUNTAS.porEmpresa.linha)} pessoa(s) têm essa linha:`,
      quemTroca(momento, 'porEmpresa', 'convenção'),
    ),
    aviso: 'Confira antes a aba Pessoas com o filtro "Por empresa".',
  }),
  desligar: () => ({
    ...DESLIGAR,
    titulo: 'Desligar a categoria por empresa',
    feito: 'Categoria por empresa desligada.',
    mensagem:
      'Todos voltam a seguir a categoria da função, em qualquer empresa. As linhas por empresa ficam guardadas em Funções. Os meses já fechados não mudam.',
  }),
}

/**
 * Works only together with the sum: the panel marks it as without effect while the sum is off,
 * even if it is turned on.
 */
const variosAcordos: DescricaoDoInterruptor = {
  nome: 'Vários acordos',
  oQueFaz: 'Cada acordo da empresa vale no tema que trata. Depende da soma.',
  oQueSeFazia: 'mudar os vários acordos',
  mudar: mudarVariosAcordos,
  comparar: comparar(
    'Começar a comparação dos acordos',
    'Comparação dos acordos começada.',
    'a aba Pessoas mostra, para quem tem mais de um acordo da empresa valendo para a categoria, o que muda quando cada acordo passa a valer no tema que trata.',
    'Nada muda agora. Depois de uma competência inteira comparada, pode ser ligado.',
  ),
  // Has a body of its own because the number of conflicts is used twice, in a bullet and in the
  // choice of aviso.
  ligar: momento => {
    const { tem, dinheiro, conflito } = PERGUNTAS.variosAcordos
    // With 0 conflicts the bullet becomes false and disappears, and aviso points to the filter.
    // With 3, the bullet says "3 pessoa(s)" and aviso sends the user to settle the conflicts
    // first.
    const emConflito = quantas(momento, conflito)
    return {
      ...LIGAR,
      titulo: 'Somar os acordos por tema',
      feito: 'Acordos somados por tema.',
      mensagem: paragrafos(
        `Cada acordo vigente da empresa passa a valer no tema que trata (hoje vale só o primeiro). ${quantas(momento, tem)} pessoa(s) têm mais de um acordo; ${quantas(momento, dinheiro)} mudam no dinheiro:`,
        itens(
          ...porTema(momento, 'variosAcordos'),
          emConflito > 0 &&
            `${emConflito} pessoa(s) com dois acordos no mesmo tema: ali a régua não escolhe — vale a convenção (com a soma ligada) ou nenhum.`,
        ),
        `Vale ${daquiEmDiante(momento)} O sindicato no eSocial continua o do primeiro acordo.`,
      ),
      aviso: emConflito
        ? 'Resolva antes os temas em conflito (aba Pendências).'
        : 'Confira antes a aba Pessoas com o filtro "Vários acordos".',
    }
  },
  // Replaces the default cancelar, whose feminine "ligada" would not agree with "acordos".
  desligar: () => ({
    ...DESLIGAR,
    titulo: 'Voltar a só o primeiro acordo',
    cancelar: 'Manter ligado',
    feito: 'Voltou a valer só o primeiro acordo.',
    mensagem:
      'Quem tem mais de um acordo volta a seguir só o primeiro: o que vinha dos outros (benefício, piso, adicionais, reajuste, garantias) volta à conta de antes. Os meses já fechados não mudam.',
  }),
}

/**
 * Restricts an agreement to the functions and posts it cites. Whoever falls outside goes to the
 * next agreement that reaches them, or to the category's convention.
 */
const abrangencia: DescricaoDoInterruptor = {
  nome: 'Abrangência dos acordos',
  oQueFaz: 'O acordo vale só para as funções e os postos que cita.',
  oQueSeFazia: 'mudar a abrangência dos acordos',
  mudar: mudarAbrangencia,
  comparar: comparar(
    'Começar a comparação da abrangência',
    'Comparação da abrangência começada.',
    'a aba Pessoas mostra quem está fora de um acordo que vale só para certas funções ou postos, e para onde essa pessoa iria.',
    'Nada muda agora. Depois de uma competência inteira comparada, pode ser ligada.',
  ),
  // Being outside some agreement does not by itself mean a change, so the first number may exceed
  // the ones listed by quemTroca.
  ligar: momento => ({
    ...LIGAR,
    titulo: 'Ligar a abrangência dos acordos',
    feito: 'Abrangência dos acordos ligada.',
    mensagem: paragrafos(
      `Quem está fora das funções ou dos postos de um acordo deixa de seguir esse acordo e passa ao próximo acordo que a alcança, ou à convenção da categoria. ${quantas(momento, PERGUNTAS.abrangencia.fora)} pessoa(s) estão fora de algum acordo:`,
      quemTroca(momento, 'abrangencia', 'acordo ou convenção'),
    ),
    aviso: 'Confira antes a aba Pessoas com o filtro "Abrangência".',
  }),
  desligar: () => ({
    ...DESLIGAR,
    titulo: 'Desligar a abrangência dos acordos',
    feito: 'Abrangência dos acordos desligada.',
    mensagem:
      'Todo acordo volta a valer para a categoria inteira nas empresas que o assinaram. As funções e os postos de cada acordo ficam guardados. Os meses já fechados não mudam.',
  }),
}

/**
 * The keys must match Interruptor exactly: the panel looks up descriptions by the names in
 * REGRAS_OPCIONAIS, and a new switch without an entry here does not compile.
 */
export const INTERRUPTORES: Readonly<Record<Interruptor, DescricaoDoInterruptor>> = {
  chave,
  soma,
  categoriaPorEmpresa,
  variosAcordos,
  abrangencia,
}
