/*
 * Gives the help search its vocabulary: which words mean the same, which carry little meaning, and
 * which endings can be cut off. The table of equivalents is normalised once, at load, and split in
 * two. Phrases go into a list ordered by length, and single words go into a map that leads back to
 * their whole row. A lookup therefore hands back every way of saying the same thing, phrases
 * included. The word sets and the root function stand apart from that table and work on one word
 * at a time.
 */
import { palavras, paraComparar } from '@/data/texto/basico'

/** Cada linha são jeitos de dizer o mesmo, sem acento; o primeiro é o que as telas usam. */
const MESMO_SENTIDO: readonly (readonly string[])[] = [
  // Pessoas
  ['rescisao', 'demissao', 'desligamento', 'mandar embora', 'demitir', 'desligar', 'dispensar', 'justa causa'],
  ['admissao', 'contratacao', 'contratar', 'admitir', 'gente nova', 'novo funcionario'],
  ['colaborador', 'funcionario', 'empregado', 'vigilante', 'porteiro', 'faxineira', 'pessoa'],
  ['ferias', 'periodo aquisitivo', 'dar ferias', 'tirar ferias'],
  ['ausencia', 'falta', 'faltou', 'faltar', 'afastamento', 'nao veio'],
  ['atestado', 'doente', 'licenca medica', 'atestado medico'],
  ['13o', 'decimo terceiro', '13 salario', 'decimo'],
  ['acidente', 'cat'],
  ['exame', 'aso', 'exame periodico'],
  ['suspensao', 'suspender', 'suspenso'],
  // Folha e benefícios
  ['contracheque', 'holerite', 'recibo de salario', 'demonstrativo de pagamento'],
  ['folha', 'folha de pagamento', 'salario', 'pagamento dos funcionarios'],
  ['adiantamento', 'vale do mes', 'adiantamento de salario'],
  ['vale transporte', 'vt', 'passagem', 'riocard'],
  ['vale refeicao', 'vr', 'refeicao'],
  ['vale alimentacao', 'va', 'cesta basica'],
  ['convencao', 'sindicato', 'convencao coletiva', 'dissidio', 'acordo coletivo'],
  ['esocial', 'governo'],
  // Escala e ponto
  ['escala', 'plantao', 'turno', 'jornada'],
  ['extra', 'cobertura', 'cobrir falta', 'folguista', 'diaria'],
  ['ponto', 'batida', 'marcacao', 'bater ponto'],
  ['espelho', 'folha de ponto', 'cartao de ponto', 'espelho de ponto'],
  ['troca', 'trocar folga', 'troca de folga', 'permuta'],
  ['posto', 'local de trabalho', 'posto de servico'],
  // Comercial e dinheiro
  ['cliente', 'tomador', 'contratante'],
  ['fatura', 'cobranca', 'boleto', 'faturar'],
  ['nota fiscal', 'notas fiscais', 'nfse', 'nota de servico', 'nf'],
  ['contas a receber', 'receber', 'inadimplencia', 'quem deve', 'cliente devendo'],
  ['contas a pagar', 'despesa', 'pagar uma conta', 'conta a pagar'],
  ['fornecedor', 'prestador'],
  ['conciliacao', 'extrato', 'extrato bancario', 'conciliacao bancaria'],
  ['reajuste', 'aumento', 'aumentar o valor'],
  ['proposta', 'orcamento'],
  ['reembolso', 'devolver dinheiro'],
  // O resto da casa
  ['ronda', 'checkpoint', 'ponto de ronda'],
  ['ocorrencia', 'problema no posto', 'livro de ocorrencias'],
  ['viatura', 'carro', 'veiculo', 'moto'],
  ['uniforme', 'farda', 'epi'],
  ['patrimonio', 'equipamento', 'bem'],
  ['assinatura', 'assinar', 'assinatura eletronica'],
  ['senha', 'login', 'esqueci a senha'],
  ['permissao', 'acesso', 'liberar tela', 'dar acesso'],
  ['usuario', 'conta de acesso'],
  ['aparelho', 'tablet', 'celular', 'relogio de ponto'],
  ['whatsapp', 'zap', 'mensagem'],
  ['e mail', 'email', 'mail'],
]

/**
 * A phrase paired with its whole row of equivalents. The row still contains the phrase itself, so
 * whoever reads both fields meets it twice.
 */
export interface Expressao {
  texto: string
  sinonimos: readonly string[]
}

/**
 * Normalised with the same paraComparar that topicosDaAjuda.ts applies to topic texts, so both
 * sides of a comparison have the same form. The order inside each row is kept, which leaves the
 * preferred term first.
 */
const grupos = MESMO_SENTIDO.map(grupo => grupo.map(paraComparar))

/** As de duas palavras ou mais; a mais comprida primeiro, para "folha de ponto" não ser lida como "ponto". */
export const EXPRESSOES: readonly Expressao[] = grupos
  .flatMap(sinonimos => sinonimos.filter(s => s.includes(' ')).map(texto => ({ texto, sinonimos })))
  .sort((a, b) => b.texto.length - a.texto.length)

/**
 * Each single word points to its full row, and the row keeps its phrases: "demitir" also leads to
 * "mandar embora". A word placed in two rows would keep only the later one, because a Map
 * overwrites repeated keys, so new entries should not repeat a word from another row.
 */
const daPalavra = new Map(
  grupos.flatMap(grupo => grupo.filter(s => !s.includes(' ')).map(palavra => [palavra, grupo] as const)),
)

/** "férias" e "feria", "faltas" e "falta": o plural não muda o sentido. */
export const sinonimosDaPalavra = (palavra: string): readonly string[] => {
  // The exact word is tried first, and only then the word without its final "s". "faltas" is not
  // in the table, so it becomes "falta" and finds the row of "ausencia". Only one "s" is cut, so
  // plurals formed in other ways need their own entry.
  const grupo = daPalavra.get(palavra) ?? daPalavra.get(palavra.replace(/s$/, ''))
  // The word as typed comes first and is not repeated. For "faltas" the result is "faltas",
  // "ausencia", "falta" and the rest of the row. An unknown word comes back alone, so the list is
  // never empty.
  return grupo ? [palavra, ...grupo.filter(outra => outra !== palavra)] : [palavra]
}

/**
 * Several of these words also occur inside the phrases above, such as "de" in "folha de ponto" and
 * "e" in "e mail". Removing them before phrases are matched would make those phrases impossible to
 * find. The space that ends each piece of the string keeps the words on either side of the join
 * apart.
 */
export const SEM_SENTIDO: ReadonlySet<string> = new Set(
  palavras(
    'a o as os um uma uns umas de da do das dos em no na nos nas por pelo pela para pra pro com sem que se e ou ao aos ' +
      'como onde quando qual quais quem eu meu minha meus minhas ele ela seu sua esta este isso ser estar tem ter ' +
      'quero preciso posso faco fazer faz ajuda',
  ),
)

/**
 * Singular and plural are both written out because a Set matches only the exact word; the cut of
 * the final "s" done for synonyms does not happen here.
 */
export const PALAVRAS_DE_PESSOA: ReadonlySet<string> = new Set(
  palavras(
    'funcionario funcionarios colaborador colaboradores pessoa pessoas empregado empregados vigilante vigilantes ' +
      'porteiro porteiros faxineira faxineiras equipe alguem',
  ),
)

/** Ajudam a escolher entre duas tarefas, mas não dizem o assunto. */
export const PALAVRAS_DE_REFORCO: ReadonlySet<string> = new Set(
  palavras(
    'novo nova criar cadastrar adicionar incluir colocar lancar registrar ver consultar achar mudar alterar editar ' +
      'corrigir trocar apagar excluir cancelar emitir gerar imprimir baixar exportar enviar mandar dar tirar abrir ' +
      'configurar',
  ),
)

/** O que mais a pessoa digitaria para chegar a uma tela, além do nome dela. */
export const SINONIMOS_DAS_TELAS: Readonly<Record<string, string>> = {
  funcionarios: 'funcionários fichas pessoas cadastro admissão rescisão demissão',
  importacao: 'planilha importar',
  'prazos-dp': 'vencimentos experiência',
  ferias: 'descanso período aquisitivo',
  ocorrencias: 'faltas atrasos licenças',
  atestados: 'doença médico cid',
  'decimo-terceiro': 'décimo terceiro',
  'agenda-escala': 'plantões turnos calendário quem trabalha hoje',
  escalas: '12x36 5x2 modelos',
  postos: 'locais de trabalho',
  'espelho-ponto': 'folha de ponto banco de horas horas extras',
  'ponto-tempo-real': 'quem está trabalhando agora',
  'extras-a-pagar': 'diárias coberturas folguistas',
  despesas: 'pagar conta boleto fornecedor',
  faturas: 'inadimplentes recebimento boleto',
  'faturamento-a-faturar': 'emitir cobrança',
  'faturamento-faturas': 'cobranças emitidas',
  'notas-fiscais': 'nfs-e nota de serviço nota fiscal emitir',
  conciliacao: 'extrato banco ofx',
  'contas-bancarias': 'banco caixa saldo',
  usuarios: 'senha acesso permissão login',
  identidade: 'logotipo cor marca',
  'central-ajuda': 'aulas manual dúvidas como fazer',
  suporte: 'falar com a equipe erro problema',
}

/**
 * Anchored at the end of the word, so the match that starts earliest wins, which is the longest
 * ending that fits. "contratando" loses "ando" and not just "o".
 */
const FINAIS =
  /(?:amentos?|imentos?|acoes|acao|icoes|icao|soes|sao|ando|endo|indo|ad[oa]s?|id[oa]s?|ar|er|ir|oes|ais|eis|es|s|a|o|e)$/

/** O começo que as formas da palavra têm em comum ("contratando", "contratar"); vazio quando sobra pouco. */
export function raizDaPalavra(palavra: string): string {
  // Just one ending is removed, since the expression has no global flag: "faltas" becomes "falta",
  // while "falta" becomes "falt".
  const raiz = palavra.replace(FINAIS, '')
  // Fewer than four letters would match too many unrelated words: "pagamento" leaves "pag" and
  // gives an empty result. A word with no listed ending, such as "login", also gives empty,
  // because its root would add nothing to the word itself.
  return raiz.length >= 4 && raiz !== palavra ? raiz : ''
}
