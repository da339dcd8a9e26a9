/*
 * Saves the checked rows in batches and returns one result per row, in the order received. Each
 * lead gets an id drawn from its content and the importer's name, then goes to `gravarVarios`,
 * whose failures are matched to the rows by position. The page is held from start to end, and the
 * caller hears of progress after each batch.
 */
import { ehChaveDuplicada } from '@/data/chaves/duplicada'
import { gravarVarios, jaEntrou } from '@/data/gravacao/gravarVarios'
import { idDoConteudo } from '@/data/texto/sha256'
import { segurarAPagina } from '@/data/trabalho/trabalhoEmAndamento'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { LeadDaPlanilha, LinhaConferida } from './conferirLinhas'

export interface LinhaImportada {
  numero: number
  nome: string
  estado: 'importado' | 'duplicado' | 'erro'
  motivo?: string
}

interface QuemImporta {
  nome: string
  uid: string
}

/** Quem traz a planilha cuida dos leads dela até os passar a outro. */
function doImportador(lead: LeadDaPlanilha, { nome, uid }: QuemImporta): LeadDaPlanilha {
  // With a blank name the lead goes on as it is, without the uid either.
  const por = nome.trim()
  if (!por) return lead
  return {
    ...lead,
    responsavel: por,
    responsavelUid: uid,
    eventos: lead.eventos?.map(evento => ({ ...evento, por })),
    atividades: lead.atividades?.map(atividade => ({ ...atividade, por })),
  }
}

function resultadoDe({ numero, lead: { nome } }: LinhaConferida, falha: unknown): LinhaImportada {
  if (!falha) return { numero, nome, estado: 'importado' }
  if (!jaEntrou(falha)) return { numero, nome, estado: 'erro', motivo: mensagemDeErro(falha, 'gravar o lead') }
  // Sem CNPJ, é a mesma linha, que um colega também mandou.
  const motivo = ehChaveDuplicada(falha) ? falha.message : 'Esta linha já foi importada'
  return { numero, nome, estado: 'duplicado', motivo }
}

/**
 * 120 rows go as 50, 50 and 20, reporting 50, 100 and 120.
 */
const LEADS_POR_LEVA = 50

/** Grava as linhas novas. A que falha não segura as outras, e diz por quê. */
export async function importarLeads(
  linhas: readonly LinhaConferida[],
  quem: QuemImporta,
  aoAndar: (feitos: number) => void,
): Promise<LinhaImportada[]> {
  const soltar = segurarAPagina()
  const resultados: LinhaImportada[] = []
  try {
    for (let i = 0; i < linhas.length; i += LEADS_POR_LEVA) {
      const leva = linhas.slice(i, i + LEADS_POR_LEVA)
      // The id is computed from the lead before the importer is added. With the name included, two
      // people sending the same row would create two leads.
      const itens = leva.map(async ({ numero, lead }) => ({
        id: await idDoConteudo(numero, lead),
        novo: true,
        dados: doImportador(lead, quem),
      }))
      const falhas = await gravarVarios('oportunidades', await Promise.all(itens))
      resultados.push(...leva.map((linha, k) => resultadoDe(linha, falhas[k])))
      aoAndar(resultados.length)
    }
    return resultados
  } finally {
    // Runs even when a batch throws; otherwise the page would stay held.
    soltar()
  }
}
