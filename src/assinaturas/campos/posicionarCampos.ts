/*
 * Decides where people sign in a document and words the outcome for the sender. posicionarCampos
 * tries marks, then signature lines, then the free space of the last page; a search returns null
 * when it finds no place of its kind, and the first other result wins. The searches turn places
 * into new fields, cut them at the envelope limit with osQueCabem and build their messages,
 * headline first. Existing fields are read to avoid repeats and to count the limit, but are not
 * returned. resumoDoPosicionamento rewords a result for a PDF that serves many people.
 */
import { primeiroNome } from '@/data/texto/basico'
import { MAXIMO_DE_CAMPOS } from '../envelope/constantes'
import { SEM_NOME } from '../envelope/situacao'
import type { CampoDeAssinatura } from '../tipos'
import { type ComoSeAchou, distribuirLinhas, type PessoaDoPosicionamento } from './distribuirLinhas'
import type { TextoDaPagina } from './linhasDaPagina'
import { linhasDeAssinaturaDaPagina } from './linhasDeAssinatura'
import { lugaresNoEspacoLivre } from './lugaresNoEspacoLivre'
import { marcasNoTexto, marcasParaCampos } from './marcas'
import { quaseNoMesmoLugar } from './medidas'

export interface ResultadoDoPosicionamento {
  /** Por onde se acharam os lugares. */
  como: 'marcas' | 'linhas' | 'livre' | 'nada'
  /**
   * Just the new fields; an empty list is also the normal outcome when the document already has
   * its fields.
   */
  campos: CampoDeAssinatura[]
  /** O que dizer a quem envia; a primeira é a manchete. */
  linhas: string[]
  /**
   * atencao when a person, a place or a field was left out, so the messages need reading.
   */
  tom: 'ok' | 'atencao'
}

/**
 * Bundles the arguments so that the three searches share one signature and osQueCabem can read the
 * existing fields.
 */
interface Pedido {
  paginas: readonly TextoDaPagina[]
  documentoId: string
  pessoas: readonly PessoaDoPosicionamento[]
  camposExistentes: readonly CampoDeAssinatura[]
  novoId: () => string
}

const COMO: Record<ComoSeAchou, string> = {
  nome: 'pelo nome escrito junto da linha',
  testemunha: 'linha de testemunha',
  ordem: 'pela ordem da lista',
}

const comoSeChama = ({ nome }: PessoaDoPosicionamento): string => primeiroNome(nome) || SEM_NOME

const nada = (frase: string): ResultadoDoPosicionamento => ({
  como: 'nada',
  campos: [],
  linhas: [frase],
  tom: 'atencao',
})

/** O que passa do máximo de um envio fica de fora, e diz-se. */
function osQueCabem<T>(produzidos: readonly T[], { camposExistentes }: Pedido): { cabem: T[]; excesso: string[] } {
  // Existing fields of other documents use up the limit too. Without the floor of 0, 203 existing
  // fields would give slice(0, -3), which keeps 2 of 5 instead of none.
  const cabem = produzidos.slice(0, Math.max(MAXIMO_DE_CAMPOS - camposExistentes.length, 0))
  const fora = produzidos.length - cabem.length
  const excesso = fora ? [`${fora} campo(s) não couberam: o máximo é ${MAXIMO_DE_CAMPOS} por envio.`] : []
  return { cabem, excesso }
}

interface Manchetes {
  achados: string
  repetidos: string
  deNinguem: string
}

/**
 * Gives at most one headline: something placed comes first, then silence when the limit cut
 * everything, then repeated places ahead of places that belong to nobody.
 */
function manchete(cabem: number, excesso: readonly string[], repetidas: number, ditos: Manchetes): string[] {
  if (cabem) return [ditos.achados]
  // Sem espaço para nenhum, a frase do máximo já diz tudo.
  if (excesso.length) return []
  return [repetidas ? ditos.repetidos : ditos.deNinguem]
}

function pelasMarcas(pedido: Pedido): ResultadoDoPosicionamento | null {
  const marcas = pedido.paginas.flatMap(({ itens, pagina, vista }) => marcasNoTexto(itens, pagina, vista))
  // null means no marks at all. Marks that yield no field still return a result, so the signature
  // lines are not tried for that document.
  if (!marcas.length) return null
  const { documentoId, pessoas, camposExistentes, novoId } = pedido
  const { campos, semPessoa, repetidas } = marcasParaCampos(marcas, documentoId, pessoas, camposExistentes, novoId)
  const { cabem, excesso } = osQueCabem(campos, pedido)
  const [marca, posicionamos] =
    cabem.length === 1 ? ['marca', 'posicionamos o campo'] : ['marcas', 'posicionamos os campos']
  const ditos = {
    achados: `Encontramos ${cabem.length} ${marca} no documento ({{assinatura_1}}…) e já ${posicionamos} — confira.`,
    repetidos: 'As marcas do documento já têm campo.',
    deNinguem: 'O documento tem marcas, mas nenhuma é de alguém da lista.',
  }
  return {
    como: 'marcas',
    campos: cabem,
    linhas: [...manchete(cabem.length, excesso, repetidas, ditos), ...excesso, ...semPessoa],
    tom: semPessoa.length || excesso.length ? 'atencao' : 'ok',
  }
}

function pelasLinhas(pedido: Pedido): ResultadoDoPosicionamento | null {
  const lugares = pedido.paginas.flatMap(({ itens, pagina, vista }) => linhasDeAssinaturaDaPagina(itens, pagina, vista))
  // Passes on to the free space when there are no lines; lines that nobody can take still end the
  // search here.
  if (!lugares.length) return null
  const { documentoId, pessoas, camposExistentes, novoId } = pedido
  const { campos, sobras, repetidas } = distribuirLinhas(lugares, documentoId, pessoas, camposExistentes, novoId)
  const { cabem, excesso } = osQueCabem(campos, pedido)
  const ditos = {
    achados: `Encontramos ${cabem.length} ${cabem.length === 1 ? 'lugar' : 'lugares'} de assinatura e já posicionamos — confira.`,
    repetidos: 'As linhas de assinatura do documento já têm campo.',
    deNinguem: 'Achamos linhas de assinatura, mas nenhuma pôde ir para alguém da lista.',
  }
  const nomes = new Map(pessoas.map(pessoa => [pessoa.id, comoSeChama(pessoa)]))
  // Built from the fields that fit, not from all those distributed, so a person whose one field
  // was cut by the limit is listed as without a place. Fields already on this document count;
  // those on other documents do not.
  const comLugar = new Set(
    [...cabem.map(({ campo }) => campo), ...camposExistentes]
      .filter(campo => campo.documentoId === documentoId)
      .map(({ signatarioId }) => signatarioId),
  )
  const semLugar = pessoas.filter(({ id }) => !comLugar.has(id))
  return {
    como: 'linhas',
    campos: cabem.map(({ campo }) => campo),
    linhas: [
      ...manchete(cabem.length, excesso, repetidas, ditos),
      ...excesso,
      ...cabem.map(({ campo: { pagina, signatarioId }, como, rotulo }) => {
        // For a line matched by name the label would repeat the person, so it is left out.
        const daLinha = rotulo && como !== 'nome' ? ` (linha “${rotulo}”)` : ''
        return `Página ${pagina}: ${nomes.get(signatarioId)}${daLinha} — ${COMO[como]}.`
      }),
      ...semLugar.map(
        pessoa =>
          `${comoSeChama(pessoa)} ficou sem lugar neste documento — a assinatura vai na página de registro (ou arraste um campo).`,
      ),
      ...sobras,
    ],
    tom: sobras.length || semLugar.length || excesso.length ? 'atencao' : 'ok',
  }
}

function peloEspacoLivre(pedido: Pedido): ResultadoDoPosicionamento | null {
  const { paginas, documentoId, pessoas, camposExistentes, novoId } = pedido
  // Goes by the highest page number, not by position in the list; an empty list gives null.
  const ultima = paginas.reduce<TextoDaPagina | null>(
    (maior, atual) => (maior && maior.pagina > atual.pagina ? maior : atual),
    null,
  )
  const caixas = ultima ? lugaresNoEspacoLivre(ultima, pessoas.length) : []
  if (!ultima || !caixas.length) return null
  const { pagina } = ultima
  const campos = pessoas.flatMap(({ id: signatarioId }, i): CampoDeAssinatura[] => {
    // Boxes pair with people by position, so this relies on getting one box per person whenever
    // the list is not empty.
    const caixa = caixas[i]!
    // Searching again must not stack a second field on the first: one of the same person, document
    // and page in nearly the same place stops the new one. A field elsewhere on the page does not.
    const jaTem = camposExistentes.some(
      outro =>
        outro.documentoId === documentoId &&
        outro.signatarioId === signatarioId &&
        outro.pagina === pagina &&
        quaseNoMesmoLugar(outro, caixa),
    )
    if (jaTem) return []
    return [
      {
        id: novoId(),
        signatarioId,
        documentoId,
        pagina,
        tipo: 'assinatura',
        ...caixa,
        rotulo: null,
        obrigatorio: true,
      },
    ]
  })
  const { cabem, excesso } = osQueCabem(campos, pedido)
  const deQuem = pessoas.length === 1 ? 'quem assina' : `cada uma das ${pessoas.length} pessoas`
  // Left out below when the limit lets no field through, since nothing was reserved then.
  const reservamos = `Não achamos linha de assinatura no documento. Reservamos o lugar de ${deQuem} no espaço livre do fim da página ${pagina} — confira.`
  return {
    como: 'livre',
    campos: cabem,
    linhas: [...(excesso.length && !cabem.length ? [] : [reservamos]), ...excesso],
    tom: excesso.length ? 'atencao' : 'ok',
  }
}

/**
 * Onde cada pessoa assina, sem que ninguém desenhe: pelas marcas que o documento traz, pelas linhas de assinatura dele ou, sem
 * umas nem outras, no espaço livre do fim.
 */
export function posicionarCampos(
  paginas: readonly TextoDaPagina[],
  documentoId: string,
  pessoas: readonly PessoaDoPosicionamento[],
  camposExistentes: readonly CampoDeAssinatura[],
  novoId: () => string,
): ResultadoDoPosicionamento {
  // Without this stop, marks or lines would be reported as belonging to nobody on the list, hiding
  // that the list is empty.
  if (!pessoas.length)
    return nada('Ninguém na lista assina — inclua quem assina para o sistema achar o lugar de cada um.')
  const pedido = { paginas, documentoId, pessoas, camposExistentes, novoId }
  // Goes from the most explicit sign to the weakest. The next search runs just when the previous
  // one gave null, so a document with a single mark gets no fields from its lines.
  const achado = pelasMarcas(pedido) ?? pelasLinhas(pedido) ?? peloEspacoLivre(pedido)
  if (achado) return achado
  // Tells a scan from a full document: one text item that is not blank, on any page, is enough to
  // count as having text.
  const temTexto = paginas.some(({ itens }) => itens.some(({ str }) => str?.trim()))
  return nada(
    temTexto
      ? 'Não achamos linha de assinatura nem espaço livre no fim do documento: a assinatura vai na página de registro, ao fim do PDF. Se quiser, arraste o campo até o lugar.'
      : 'Este PDF parece ser só imagem (digitalizado): não dá para achar a linha de assinatura. A assinatura vai na página de registro, ao fim do PDF — ou arraste o campo até o lugar.',
  )
}

/** Onde um PDF só serve a muita gente: como cada documento vai ganhar os campos dele. */
export function resumoDoPosicionamento({ como, campos, linhas }: ResultadoDoPosicionamento): string {
  if (como === 'marcas')
    return 'O PDF tem as marcas {{assinatura_1}}… — elas viram o campo de cada pessoa, em cada documento.'
  if (como === 'linhas') {
    const achamos = campos.length === 1 ? 'a linha de assinatura' : `${campos.length} linhas de assinatura`
    return `Achamos ${achamos} no PDF — cada documento vai com o campo de quem recebe em cima da linha (pelo nome escrito junto dela ou pela ordem).`
  }
  if (como === 'livre')
    return 'O PDF não tem linha de assinatura — o lugar de cada pessoa vai no espaço livre do fim da última página.'
  // A nada result ends here, and its single line already gives the reason; the fixed sentence
  // covers an empty list.
  return linhas[0] ?? 'A assinatura vai na página de registro, ao fim do PDF.'
}

/** Muda com o documento e com quem o assina: o que já se posicionou sozinho para uns não vale para outros. */
export const chaveDoPosicionamento = (
  documento: string,
  tamanho: string | number,
  pessoas: readonly { id: string }[],
): string => [documento, tamanho, pessoas.map(({ id }) => id).join(',')].join('|')
