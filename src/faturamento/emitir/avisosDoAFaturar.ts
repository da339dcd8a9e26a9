/*
 * Sorts the free-text warnings of the billing rows into known kinds and gathers them into groups
 * for the whole list. Each text is tried against an ordered table of patterns; one that matches
 * none gets an id computed from its own words. Severity and id together form the key that
 * `agruparAvisos` groups by and `chavesDosAvisos` returns for a row, so both must keep coming from
 * `avisosDaLinha`. The link with the code that writes the warnings is their wording alone:
 * rephrase one without its pattern and it falls into the unclassified group.
 */
import { comInicialMaiuscula } from '@/data/texto/basico'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { paraCentavos } from '../fatura/leitura'
import type { ItemAFaturar } from './tipos'

export interface TipoDeAviso {
  id: string
  grupo: string
  titulo: string
  /**
   * Whether the full text adds something to the title: on by default for the known kinds, and for
   * free text true when the title had to be cut.
   */
  detalheAjuda: boolean
}

export interface GrupoDeAviso extends TipoDeAviso {
  gravidade: 'impede' | 'atencao'
  /**
   * Keys of the rows touched, not the keys that identify the warnings.
   */
  chaves: string[]
  /**
   * Sum of the gross of those rows, each counted once even if it repeats the warning.
   */
  brutoCentavos: number
  /**
   * Text of the first warning that opened the group; later ones do not replace it.
   */
  exemplo: string
}

/**
 * The patterns are shared between calls, so they must stay without the g flag, with which `test`
 * would remember its position and miss matches on the next text.
 */
const tipo = (id: string, grupo: string, titulo: string, padrao: RegExp, detalheAjuda = true) => ({
  id,
  grupo,
  titulo,
  detalheAjuda,
  padrao,
})

/** Vale o primeiro que casar. */
const tiposDeAviso = [
  // O que alguém escreveu no contrato pode parecer-se com qualquer dos outros.
  tipo('instrucoes', 'Contrato', 'Contrato com instruções para faturar', /^para faturar, o contrato diz: /i),
  tipo(
    'ret-cadastro',
    'Retenção na fonte',
    'Falta dado no cadastro para a retenção pela lei',
    /^retenção pela lei: faltam?\s/i,
  ),
  tipo(
    'ret-contador',
    'Retenção na fonte',
    'Retenção aguardando decisão do contador',
    /^retenção pela lei: aguarda decisão do contador/i,
  ),
  tipo(
    'ret-base',
    'Retenção na fonte',
    'Base Fiscal sem resposta para a data',
    /^retenção pela lei: a Base Fiscal não responde/i,
  ),
  tipo(
    'ret-motor',
    'Retenção na fonte',
    `Retenção ajustada pela lei (${NOME_DA_CENTRAL_CONTABIL})`,
    new RegExp(`^retenção pela lei \\(${NOME_DA_CENTRAL_CONTABIL}\\)`, 'i'),
  ),
  tipo(
    'ret-difere',
    'Retenção na fonte',
    'Retenção do contrato diferente da lei',
    /^a retenção do contrato difere da lei/i,
  ),
  tipo(
    'ret-ilegivel',
    'Retenção na fonte',
    'Retenção do contrato ilegível',
    /das retenções do contrato está ilegível|^a alíquota "[^"]*" passa de 100%/i,
  ),
  tipo(
    'ret-por-publicar',
    'Retenção na fonte',
    'Retenção do órgão federal ainda por publicar',
    /^a retenção de órgão federal para pagamentos /i,
  ),
  tipo('iss-da-cidade', 'Retenção na fonte', 'Falta a alíquota do ISS de uma cidade', /^falta a alíquota do ISS de /i),
  tipo('dup-contrato', 'Duplicidade', 'Mais de uma fatura viva no mesmo mês', /^duplicidade: /i),
  tipo('dup-avulsa', 'Duplicidade', 'Cliente já tem fatura sem contrato no mês', /^possível duplicidade/i),
  tipo(
    'automatica-cancelada',
    'Contrato',
    'Fatura automática do mês foi cancelada',
    /fatura automática deste mês foi CANCELADA/i,
  ),
  tipo('ja-paga', 'Contrato', 'Mês já pago, por faturar', /^o cliente já pagou/i),
  tipo('valor-aceito', 'Contrato', 'Valor diferente do da proposta aceita', /^a proposta aceita diz /i),
  tipo(
    'encerrado-antes',
    'Contrato',
    'Contrato encerrado sem o último dia do serviço',
    /^o contrato está encerrado, /i,
  ),
  tipo('por-renovar', 'Contrato', 'Contrato vencido, por renovar ou encerrar', /^Vigência venceu em /i),
  tipo('mes-em-parte', 'Contrato', 'Mês cobrado só em parte', /^\d+ de \d+ dias — o contrato /i),
  tipo('prevista-difere', 'Contrato', 'Prevista com outro valor que não o do contrato', /^a prevista é de /i),
  tipo(
    'prevista-fora',
    'Contrato',
    'Prevista de um mês em que o contrato não vigora',
    /o contrato não vigora neste mês/i,
  ),
  tipo('sem-medicao', 'Medição', 'Contrato de medição sem medição no mês', /costuma ser faturado por MEDIÇÃO/i),
  tipo(
    'automatico-desligado',
    'Contrato',
    'Faturamento automático desligado',
    /faturamento automático está desligado/i,
    false,
  ),
  tipo('medicao-aberta', 'Medição', 'Medição ainda aberta', /^medição parada/i),
  tipo('medicao-sem-valores', 'Medição', 'Medição fechada sem valores', /medição está fechada sem valores congelados/i),
  tipo(
    'medicao-fatura-cancelada',
    'Medição',
    'Fatura anterior da medição foi cancelada',
    /fatura anterior desta medição foi CANCELADA/i,
  ),
  tipo(
    'medicao-fatura-sumiu',
    'Medição',
    'Medição aponta para fatura que não existe',
    /medição aponta para uma fatura que não existe/i,
  ),
  tipo(
    'medicao-prevista-cheia',
    'Medição',
    'Prevista pelo valor cheio será substituída',
    /^há uma fatura PREVISTA pelo valor cheio/i,
  ),
  tipo('medicao-fora', 'Medição', 'Medição de um mês em que o contrato não vigorava', /^a medição é de um mês em que/i),
  tipo('medicao-contrato', 'Medição', 'Contrato mudado depois da medição', /^o contrato mudou depois/i),
  tipo('atesto-vencido', 'Medição', 'Cliente passou do prazo de atesto', /passou do prazo de atesto/i),
  tipo('sem-empresa', 'Contrato', 'Contrato sem a empresa que emite', /não diz qual empresa do grupo emite/i),
  tipo('empresa-fechada', 'Contrato', 'Empresa que emite já desativada', /já estava desativada neste mês/i),
  tipo('fim-por-confirmar', 'Contrato', 'Encerramento notificado, por confirmar', /^o encerramento foi notificado/i),
  tipo(
    'cliente-inativo',
    'Contrato',
    'Cliente inativo, com o contrato em vigor',
    /^o cliente está inativo no cadastro/i,
  ),
  tipo(
    'regime-novo',
    'Contrato',
    'Empresa com outro regime tributário',
    /^a empresa (passou a|que fatura agora é do) /i,
  ),
  tipo('outro-sistema', 'Contrato', 'Mês cobrado noutro sistema', /^a empresa cobrou este mês noutro sistema/i),
  tipo('sem-cliente', 'Contrato', 'Contrato sem cliente', /contrato não diz quem é o cliente/i, false),
  tipo('sem-valor', 'Contrato', 'Contrato sem valor mensal válido', /contrato não tem valor mensal válido/i, false),
  tipo('evento-sem-casa', 'Eventos', 'Evento sem a casa (contratante)', /evento não diz de qual casa/i),
  tipo('evento-sem-termo', 'Eventos', 'Casa ainda não assinou o termo', /casa ainda não assinou o termo/i),
]

const MAIOR_TITULO = 90

function idDeAvisoLivre(texto: string): string {
  let resumo = 0
  // `>>> 0` keeps the running value an unsigned 32-bit integer at each step. For "ab": 97, then 97
  // * 31 + 98 = 3105, which in base 36 gives `outro-2e9`. Equal texts get equal ids, so they group
  // together; a changed number or name in the text makes another id.
  for (let i = 0; i < texto.length; i++) resumo = (resumo * 31 + texto.charCodeAt(i)) >>> 0
  return `outro-${resumo.toString(36)}`
}

export function classificarAviso(texto: string): TipoDeAviso {
  // Trimmed first, since many patterns are anchored at the start and the id of a free text should
  // not depend on surrounding spaces.
  const frase = texto.trim()
  const conhecido = tiposDeAviso.find(({ padrao }) => padrao.test(frase))
  if (conhecido) {
    // The pattern is left out, so that the result carries just the fields of `TipoDeAviso`.
    const { padrao, ...classe } = conhecido
    return classe
  }
  const longa = frase.length > MAIOR_TITULO
  // A text of 90 characters stays whole; one of 91 is cut to its first 88 plus the ellipsis.
  const titulo = comInicialMaiuscula(longa ? `${frase.slice(0, MAIOR_TITULO - 2).trimEnd()}…` : frase)
  return { id: idDeAvisoLivre(frase), grupo: 'Outros avisos', titulo: titulo || 'Aviso sem texto', detalheAjuda: longa }
}

const avisosDaLinha = ({ motivos, alertas }: ItemAFaturar) =>
  [...motivos, ...alertas].map((exemplo, i) => {
    const classe = classificarAviso(exemplo)
    // The reasons come first in the joined list, so the position tells the severity: with two
    // reasons and one alert, indexes 0 and 1 block and index 2 is a caution.
    const gravidade: GrupoDeAviso['gravidade'] = i < motivos.length ? 'impede' : 'atencao'
    // With the severity in the key, the same kind of warning forms two groups when it blocks one
    // row and merely cautions on another.
    return { chave: `${gravidade}:${classe.id}`, ...classe, gravidade, exemplo }
  })

export const chavesDosAvisos = (item: ItemAFaturar): string[] => avisosDaLinha(item).map(({ chave }) => chave)

/** O que impede vem primeiro; depois, o que atinge mais linhas. */
export function agruparAvisos(itens: readonly ItemAFaturar[]): GrupoDeAviso[] {
  const grupos = new Map<string, GrupoDeAviso>()
  for (const item of itens)
    for (const { chave, ...aviso } of avisosDaLinha(item)) {
      const grupo: GrupoDeAviso = grupos.get(chave) ?? { ...aviso, chaves: [], brutoCentavos: 0 }
      // The warnings of one row arrive in sequence, so looking at the last key is enough to know
      // that the row is already in the group. Without this, a row of 100000 with two warnings of
      // the same kind would add 200000.
      if (grupo.chaves.at(-1) === item.chave) continue
      grupo.chaves.push(item.chave)
      grupo.brutoCentavos += paraCentavos(item.brutoCentavos)
      grupos.set(chave, grupo)
    }
  const impede = ({ gravidade }: GrupoDeAviso) => Number(gravidade === 'impede')
  // Ties keep the order in which the groups first appeared, since the sort is stable.
  return [...grupos.values()].sort((a, b) => impede(b) - impede(a) || b.chaves.length - a.chaves.length)
}
