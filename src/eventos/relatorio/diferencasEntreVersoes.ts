/*
 * Tells what changed between two versions of a report, as pairs of readable texts. Each entry of
 * CAMPOS turns one part of the content into a phrase, and a change is reported when the phrases of
 * the two versions differ, so what the phrase leaves out goes unnoticed. Photos are not in that
 * table: they are compared by id at the end, from lists passed in separately.
 */
import { dataHoraInteira } from '@/data/calendario/textos'
import { tipoDeOcorrencia } from '../ocorrencias/tiposDeOcorrencia'
import type { ConteudoDoRelatorio, MudancaDoRelatorio } from '../tiposDaNoite'

/** Os ids das fotos de cada versão. */
export interface FotosDasVersoes {
  antes: readonly string[]
  depois: readonly string[]
}

/**
 * Null, empty and blank-only values read the same, and outer spaces are trimmed, so going from
 * null to " " is no change.
 */
const texto = (valor: string | null | undefined) => valor?.trim() || '(em branco)'
/**
 * Null means not answered yet and stays distinct from "Não", so a first answer counts as a change.
 */
const simOuNao = (valor: boolean | null) => (valor === null ? '(sem resposta)' : valor ? 'Sim' : 'Não')
/**
 * An empty list gives an empty string when joined, which then falls to the given phrase.
 */
const juntos = (partes: readonly string[], vazio: string, separador = ', ') => partes.join(separador) || vazio
/**
 * Keys are sorted so that two maps with the same entries in another order read alike. An id is
 * shortened for reading: "abcdef123" starts its entry as "abcdef: ".
 */
const porId = <T>(mapa: Record<string, T>, dizer: (valor: T) => string) =>
  Object.keys(mapa)
    .sort()
    .map(id => `${id.slice(0, 6)}: ${dizer(mapa[id]!)}`)

/** Como cada campo se lê nos dois lados, na ordem em que as mudanças se contam. */
const CAMPOS: readonly (readonly [string, (f: ConteudoDoRelatorio) => string])[] = [
  ['Público aproximado', f => texto(f.publicoAproximado?.toLocaleString('pt-BR'))],
  [
    'Equipamentos',
    f =>
      juntos(
        f.equipamentos
          .toSorted((a, b) => a.item.localeCompare(b.item, 'pt-BR'))
          .map(({ quantidade, item }) => `${quantidade} ${item}`),
        '(nenhum)',
      ),
  ],
  ['Riscos identificados', f => juntos(f.riscos.toSorted(), '(nenhum)')],
  ['Briefing às', f => texto(f.dinamica.briefingAs)],
  ['Ronda nos banheiros', f => simOuNao(f.dinamica.rondaBanheiros)],
  ['Texto da dinâmica', f => texto(f.dinamica.texto)],
  ['Houve furto', f => simOuNao(f.houveFurto)],
  ['Houve achados', f => simOuNao(f.houveAchados)],
  [
    'Achados e perdidos',
    f =>
      juntos(
        f.achados.map(a => `${a.descricao} → ${a.entregueA}${a.confirmado ? ' (confirmado)' : ''}`),
        '(nenhum)',
        '; ',
      ),
  ],
  [
    'Apreensões',
    f =>
      juntos(
        f.apreensoes.map(a => `${a.descricao}${a.entregueA ? ` → ${a.entregueA}` : ''}`),
        '(nenhuma)',
        '; ',
      ),
  ],
  ['Gerência encerrou às', f => texto(f.encerramento.gerenciaEncerrouAs)],
  ['Varredura final às', f => texto(f.encerramento.varreduraAs)],
  ['Texto do encerramento', f => texto(f.encerramento.texto)],
  ['Coordenação operacional', f => texto(f.coordenacao.operacional)],
  ['Coordenação geral', f => texto(f.coordenacao.geral)],
  ['Administrativo', f => texto(f.coordenacao.administrativo)],
  [
    'Classificação das ocorrências',
    f =>
      juntos(
        porId(f.ocorrenciasTipo, tipo => tipoDeOcorrencia(tipo)?.rotulo ?? tipo),
        '(nenhuma)',
      ),
  ],
  [
    'Textos revisados de ocorrências',
    f =>
      juntos(
        porId(f.ocorrenciasRevisadas, revisada => `"${revisada.texto.trim()}"`),
        '(nenhum)',
        '; ',
      ),
  ],
  ['Foto de capa', f => (f.fotoCapaId ? 'escolhida' : 'automática')],
  [
    'Efetivo confirmado',
    f => juntos(f.efetivoConfirmado?.resumo.map(({ qtd, funcao }) => `${qtd} ${funcao}`) ?? [], '(não confirmado)'),
  ],
  [
    'Assinatura',
    ({ assinatura }) => (assinatura ? `${assinatura.nome} em ${dataHoraInteira(assinatura.em)}` : '(sem assinatura)'),
  ],
]

/**
 * Without photo lists both sides are empty, and no photo change is reported.
 */
export function diferencasEntreVersoes(
  anterior: ConteudoDoRelatorio,
  atual: ConteudoDoRelatorio,
  { antes, depois }: FotosDasVersoes = { antes: [], depois: [] },
): MudancaDoRelatorio[] {
  // Compares the texts and not the raw values: an audience going from 1200 to 1450 gives "1.200"
  // and "1.450". The result keeps the order of CAMPOS.
  const mudancas = CAMPOS.map(([campo, ler]) => ({ campo, de: ler(anterior), para: ler(atual) })).filter(
    ({ de, para }) => de !== para,
  )
  // Counted by id, so a swap shows even when the total is equal: from a, b to b, c there is one
  // added and one removed. A change of order alone gives zero for both.
  const postas = depois.filter(id => !antes.includes(id)).length
  const tiradas = antes.filter(id => !depois.includes(id)).length
  if (postas || tiradas)
    mudancas.push({
      campo: 'Fotos',
      de: `${antes.length} foto(s)`,
      para: `${depois.length} foto(s) — ${postas} acrescentada(s), ${tiradas} removida(s)`,
    })
  return mudancas
}
