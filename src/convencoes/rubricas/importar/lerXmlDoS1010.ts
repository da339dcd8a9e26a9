/*
 * Reads S-1010 rubric events from XML text and returns one import line per code. The text passes
 * size and DTD checks before the parser sees it; elementosDe then flattens the tree, the
 * evtTabRubrica elements are kept, and juntarPorCodigo reduces their records to the newest per
 * code. Problems with the whole text become a refusal, while repeated and excluded records are
 * counted in avisos.
 */
import { tamanhoEmTexto } from '@/data/arquivos/tamanho'
import { ehMes } from '@/data/calendario/dias'
import { type Leitura, LIMITE_DO_ARQUIVO, type LinhaDeImportacao } from './tipos'

type LerXml = (texto: string) => Document | null

const doNavegador: LerXml = texto => new DOMParser().parseFromString(texto, 'application/xml')

/**
 * Looks at direct children and compares localName, so namespace prefixes don't matter and a deeper
 * element of the same name is not picked up.
 */
const filho = (pai: Element | undefined, nome: string) =>
  [...(pai?.children ?? [])].find(({ localName }) => localName === nome)
const textoDe = (pai: Element | undefined, nome: string) => filho(pai, nome)?.textContent?.trim() ?? ''

function elementosDe(texto: string, lerXml: LerXml): Element[] | null {
  try {
    const raiz = lerXml(texto)?.documentElement
    const todos = raiz ? [raiz, ...raiz.querySelectorAll('*')] : []
    // DOMParser reports bad XML with a parsererror element instead of throwing, so both that and
    // an exception from another lerXml end as null.
    return todos.length && !todos.some(({ localName }) => localName === 'parsererror') ? todos : null
  } catch {
    return null
  }
}

function linhaDoRegistro(dados: Element, codRubr: string, mes: string, posicao: number): LinhaDeImportacao {
  const campos = ['dscRubr', 'natRubr', 'tpRubr', 'codIncCP', 'codIncIRRF', 'codIncFGTS'].map(nome => [
    nome,
    textoDe(dados, nome),
  ])
  const suspensa = ['ideProcessoCP', 'ideProcessoIRRF', 'ideProcessoFGTS'].some(nome => filho(dados, nome))
  return {
    origem: `evento ${posicao}`,
    dados: { codRubr, ...Object.fromEntries(campos), observacao: textoDe(dados, 'observacao') || null },
    avisos: suspensa
      ? [
          'No arquivo esta rubrica tem incidência suspensa por processo judicial (exige o S-1070, que o sistema ainda não envia).',
        ]
      : [],
    extra: { iniValid: ehMes(mes) ? mes : null },
  }
}

/** De cada código fica o registro de vigência mais nova; `linha` nula é o excluído. */
function juntarPorCodigo(eventos: readonly Element[]) {
  // Exclusions stay in the map with a null linha: if they were deleted, an older inclusion read
  // later would bring the code back.
  const porCodigo = new Map<string, { mes: string; linha: LinhaDeImportacao | null }>()
  let repetidos = 0
  for (const [i, evento] of eventos.entries())
    for (const registro of filho(evento, 'infoRubrica')?.children ?? []) {
      const ide = filho(registro, 'ideRubrica')
      const dados = filho(registro, 'dadosRubrica')
      const codigo = textoDe(ide, 'codRubr')
      const mes = textoDe(ide, 'iniValid')
      if (!codigo) continue
      const anterior = porCodigo.get(codigo)
      if (anterior) repetidos++
      // Year-month text sorts in time order. After a May record, a January one of the same year is
      // skipped, while an equal month lets the later record in the file win.
      if (anterior && anterior.mes > mes) continue
      if (registro.localName === 'exclusao') porCodigo.set(codigo, { mes, linha: null })
      else if (dados) porCodigo.set(codigo, { mes, linha: linhaDoRegistro(dados, codigo, mes, i + 1) })
    }
  // Null lines drop out here, so the difference in size is the number of codes whose surviving
  // record is an exclusion.
  const linhas = [...porCodigo.values()].flatMap(({ linha }) => linha ?? [])
  return { linhas, repetidos, excluidas: porCodigo.size - linhas.length }
}

export function lerXmlDoS1010(
  texto: string,
  lerXml = doNavegador,
): Leitura<{ linhas: LinhaDeImportacao[]; eventos: number }> {
  const recusa = (motivo: string) => ({ ok: false as const, motivo })
  if (!texto.trim()) return recusa('O arquivo está vazio.')
  if (texto.length > LIMITE_DO_ARQUIVO) return recusa(`O arquivo passa de ${tamanhoEmTexto(LIMITE_DO_ARQUIVO)}.`)
  if (/<!(DOCTYPE|ENTITY)/i.test(texto))
    return recusa('O XML traz declaração de DTD/entidade — recusado (o XML do eSocial não tem isso).')
  const eventos = elementosDe(texto, lerXml)?.filter(({ localName }) => localName === 'evtTabRubrica')
  // undefined means the text could not be parsed; an empty list means readable XML without such
  // events.
  if (!eventos) return recusa('O arquivo não é um XML legível (está cortado ou não é XML).')
  if (!eventos.length) return recusa('O XML não tem nenhum evento de rubrica (S-1010 / evtTabRubrica).')

  const { linhas, repetidos, excluidas } = juntarPorCodigo(eventos)
  if (!linhas.length) return recusa('O XML não tem nenhuma rubrica para importar (só exclusões ou blocos vazios).')
  const avisos: string[] = []
  if (repetidos) avisos.push(`${repetidos} registro(s) repetiam um código: ficou a vigência mais nova de cada um.`)
  if (excluidas) avisos.push(`${excluidas} rubrica(s) estavam excluídas no arquivo e ficaram de fora.`)
  return { ok: true, linhas, eventos: eventos.length, avisos }
}
