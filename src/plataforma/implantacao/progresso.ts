import type { EstadoDaArea, ResumoDaArea, ResumoDaImplantacao } from './colecoes'
import { EMPRESAS_DO_GRUPO } from './perguntas/daEmpresa'
import { perguntasDaArea } from './questionario'
import { type AreaDaImplantacao, areasDaImplantacao, type PerguntaDaImplantacao, type RespostaGravada } from './tipos'
import { camposQueFaltam } from './valoresDosCampos'

type Respostas = ReadonlyMap<string, Pick<RespostaGravada, 'valor' | 'naoSei'>>

const perguntaObrigatoria = ({ campos, item }: PerguntaDaImplantacao): boolean =>
  !item?.opcional && campos.some(({ obrigatorio }) => obrigatorio)

/** Os ids dos itens da lista de empresas: cada um é uma chave das respostas por empresa. */
export function idsDasEmpresas(respostas: Respostas): string[] {
  const valor = respostas.get(EMPRESAS_DO_GRUPO)?.valor
  return valor?.forma === 'lista' ? valor.itens.map(({ _id }) => _id) : []
}

/** Quem não sabe já respondeu: é assunto para o contador, e não para a mesma pessoa outra vez. */
function respostaCompleta(pergunta: PerguntaDaImplantacao, respostas: Respostas): boolean {
  const resposta = respostas.get(pergunta.id)
  if (resposta?.naoSei) return true
  const valor = resposta?.valor
  if (!valor) return !perguntaObrigatoria(pergunta)
  const completos = (conjuntos: readonly Parameters<typeof camposQueFaltam>[1][]) =>
    conjuntos.every(valores => !camposQueFaltam(pergunta.campos, valores).length)
  if (valor.forma === 'unica') return completos([valor.valores])
  if (valor.forma === 'lista')
    return (valor.itens.length > 0 || !perguntaObrigatoria(pergunta)) && completos(valor.itens.map(i => i.valores))
  const empresas = idsDasEmpresas(respostas)
  return empresas.length > 0 && completos(empresas.map(id => valor.porEmpresa[id] ?? {}))
}

function estadoDaArea(respostas: Respostas, perguntas: PerguntaDaImplantacao[], antes?: ResumoDaArea): EstadoDaArea {
  if (antes?.conferidoEm) return 'azul'
  if (antes?.concluidoEm) return 'verde'
  const comecou = perguntas.some(({ id }) => respostas.get(id)?.valor || respostas.get(id)?.naoSei)
  return comecou ? 'amarelo' : 'vermelho'
}

function resumirArea(area: AreaDaImplantacao, respostas: Respostas, antes?: ResumoDaArea): ResumoDaArea {
  const perguntas = perguntasDaArea(area)
  const obrigatorias = perguntas.filter(perguntaObrigatoria)
  const faltam = perguntas.filter(pergunta => !respostaCompleta(pergunta, respostas))
  const respondidas = obrigatorias.filter(pergunta => !faltam.includes(pergunta)).length
  return {
    estado: estadoDaArea(respostas, perguntas, antes),
    respondidas,
    obrigatorias: obrigatorias.length,
    faltam: faltam.map(({ id }) => id),
    concluidoEm: antes?.concluidoEm ?? null,
    conferidoEm: antes?.conferidoEm ?? null,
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
