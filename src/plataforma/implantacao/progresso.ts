import type { EstadoDaArea, ResumoDaArea, ResumoDaImplantacao } from './colecoes'
import { EMPRESAS_DO_GRUPO } from './perguntas/daEmpresa'
import { perguntasDaArea } from './questionario'
import { perguntaObrigatoria, respostaCompleta } from './respostas'
import { type AreaDaImplantacao, areasDaImplantacao, type PerguntaDaImplantacao, type RespostaGravada } from './tipos'

type Respostas = ReadonlyMap<string, Pick<RespostaGravada, 'valor' | 'naoSei'>>

/** Os ids dos itens de cada lista respondida. Os das empresas são as chaves das respostas por empresa. */
const itensDasListas = (respostas: Respostas): ReadonlyMap<string, ReadonlySet<string>> =>
  new Map(
    [...respostas].map(([id, { valor }]) => [
      id,
      new Set(valor?.forma === 'lista' ? valor.itens.map(({ _id }) => _id) : []),
    ]),
  )

/** Quem não sabe já respondeu: é assunto para o contador, e não para a mesma pessoa outra vez. */
function perguntasQueFaltam(
  perguntas: readonly PerguntaDaImplantacao[],
  respostas: Respostas,
): PerguntaDaImplantacao[] {
  const itens = itensDasListas(respostas)
  const empresas = [...(itens.get(EMPRESAS_DO_GRUPO) ?? [])]
  return perguntas.filter(pergunta => {
    const resposta = respostas.get(pergunta.id)
    return !resposta?.naoSei && !respostaCompleta(pergunta, resposta?.valor, empresas, lista => itens.get(lista))
  })
}

function estadoDaArea(
  respostas: Respostas,
  perguntas: PerguntaDaImplantacao[],
  { concluidoEm, conferidoEm }: Pick<ResumoDaArea, 'concluidoEm' | 'conferidoEm'>,
): EstadoDaArea {
  if (conferidoEm) return 'azul'
  if (concluidoEm) return 'verde'
  const comecou = perguntas.some(({ id }) => respostas.get(id)?.valor || respostas.get(id)?.naoSei)
  return comecou ? 'amarelo' : 'vermelho'
}

function resumirArea(area: AreaDaImplantacao, respostas: Respostas, antes?: ResumoDaArea): ResumoDaArea {
  const perguntas = perguntasDaArea(area)
  const obrigatorias = perguntas.filter(perguntaObrigatoria)
  const faltam = perguntasQueFaltam(perguntas, respostas)
  const respondidas = obrigatorias.filter(pergunta => !faltam.includes(pergunta)).length
  const conferidoEm = antes?.conferidoEm ?? null
  // Uma empresa nova no grupo reabre a área de quem já a tinha terminado sem ela.
  const concluidoEm = (conferidoEm || !faltam.length) && antes?.concluidoEm ? antes.concluidoEm : null
  return {
    estado: estadoDaArea(respostas, perguntas, { concluidoEm, conferidoEm }),
    respondidas,
    obrigatorias: obrigatorias.length,
    faltam: faltam.map(({ id }) => id),
    concluidoEm,
    conferidoEm,
    progresso: Math.floor((100 * respondidas) / (obrigatorias.length || 1)),
  }
}

/**
 * O andamento das cinco áreas. Todas de cada vez: uma empresa a mais no grupo deixa por responder o que se pergunta de cada
 * uma nas outras. `antes` traz o que as respostas não dizem: quem terminou e quem conferiu.
 */
export function resumirAreas(
  respostas: Respostas,
  antes: ResumoDaImplantacao['setores'] = {},
): { setores: Record<AreaDaImplantacao, ResumoDaArea>; pctGeral: number } {
  const resumos = areasDaImplantacao.map(({ id }) => [id, resumirArea(id, respostas, antes[id])] as const)
  const soma = (campo: 'respondidas' | 'obrigatorias') => resumos.reduce((total, [, area]) => total + area[campo], 0)
  return {
    setores: Object.fromEntries(resumos) as Record<AreaDaImplantacao, ResumoDaArea>,
    pctGeral: Math.floor((100 * soma('respondidas')) / soma('obrigatorias')),
  }
}
