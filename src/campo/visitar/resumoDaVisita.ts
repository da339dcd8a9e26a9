/*
 * Turns what was recorded on a visit into a short text, and adds ready-made phrases to one already
 * written. Each part gives a sentence or an empty value, and the empty ones are dropped before
 * joining, so whatever wasn't recorded leaves no trace in the text.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { pluralizar } from '@/data/texto/basico'
import { type ChecklistDaVisita, ehInstanteValido, fotosDoItem, horaDaVisita, type VisitaAoPosto } from './visitaEstado'

/** As que o supervisor mais escreve, a um toque. */
export const FRASES_DO_RESUMO: readonly string[] = [
  'Posto organizado e limpo.',
  'Vigilante uniformizado, atento e com o crachá à vista.',
  'Livro de ocorrências em dia.',
  'Orientei o profissional sobre os procedimentos do posto.',
  'Conversei com o responsável do cliente, que não fez reclamação.',
  'Equipamentos do posto funcionando.',
]

/**
 * A phrase already there isn't added twice. Text without a final mark gets a full stop first:
 * "Tudo certo" becomes "Tudo certo. Livro de ocorrências em dia."
 */
export function acrescentarFrase(atual: string, frase: string): string {
  const escrito = atual.trim()
  if (escrito.includes(frase)) return escrito
  return escrito ? `${escrito}${/[.!?]$/.test(escrito) ? '' : '.'} ${frase}` : frase
}

const PONTOS_NO_RESUMO = 4
const OCORRENCIAS_NO_RESUMO = 3

function fraseDoChecklist({ execId, pct, pontos = [], naoConformes = 0 }: ChecklistDaVisita): string {
  if (!execId) return ''
  const nota = typeof pct === 'number' ? ` com ${pct}% de conformidade` : ''
  // The count may exceed the names at hand, so the larger wins: 6 non-conforming items with 2
  // names still count as 6.
  const problemas = Math.max(naoConformes, pontos.length)
  if (!problemas) return `Checklist${nota || ' feito'}, sem ponto de atenção.`
  const nomes = pontos.slice(0, PONTOS_NO_RESUMO).join('; ')
  const outros = problemas > PONTOS_NO_RESUMO ? ' e outros' : ''
  return `Checklist${nota}; ${pluralizar(problemas, 'ponto', 'pontos')} de atenção${nomes && `: ${nomes}`}${outros} — plano de ação aberto.`
}

function fraseDasOcorrencias({ observacoes = [], ocorrencia }: VisitaAoPosto): string {
  // Final marks go because the texts are joined with "; " and closed by a single full stop.
  const textos = observacoes.map(({ texto }) => texto.trim().replace(/[.;]+$/, '')).filter(Boolean)
  if (textos.length)
    return `${textos.length > 1 ? 'Ocorrências' : 'Ocorrência'}: ${textos.slice(0, OCORRENCIAS_NO_RESUMO).join('; ')}.`
  // An unanswered question gives no sentence: only an explicit "nao" says there was no occurrence.
  return ocorrencia?.resposta === 'nao' ? 'Sem ocorrência no posto.' : ''
}

/** O que já se registrou na visita, em palavras. */
export function resumoAutomaticoDaVisita(visita: VisitaAoPosto, postoNome: string): string {
  const fotos = somaDe(visita.obrigacoes, obrigacao => fotosDoItem(obrigacao).length)
  return [
    ehInstanteValido(visita.chegadaEm) &&
      `Visita ao posto ${postoNome} com chegada às ${horaDaVisita(visita.chegadaEm)}.`,
    visita.checklist && fraseDoChecklist(visita.checklist),
    fotos > 0 && `${pluralizar(fotos, 'foto', 'fotos')} de registro.`,
    fraseDasOcorrencias(visita),
  ]
    .filter(Boolean)
    .join(' ')
}
