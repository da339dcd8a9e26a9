/*
 * Chooses which job descriptions a proposal shows, going by the names of its cargos. Each name is
 * reduced to a family, and the catalogue is then filtered by the families found. Filtering the
 * catalogue, instead of mapping the cargos, keeps its order and shows each function once however
 * many posts share it.
 */
import { normalizarTexto } from '@/data/texto/basico'
import { type FamiliaDoCargo, familiaDoCargo } from '@/faturamento/tributos/familias'

export interface FuncaoDaProposta {
  /**
   * The key that links an entry to the cargos: it must be a value that familiaNaProposta can
   * return, or the entry never shows.
   */
  familia: 'vigilancia' | 'portaria' | 'limpeza' | 'bombeiro'
  titulo: string
  atribuicoes: readonly string[]
  /** A lei que diz o que a função faz. */
  base?: string
}

/** O que cada função faz no posto, na ordem em que o documento as mostra. */
export const FUNCOES_DA_PROPOSTA: readonly FuncaoDaProposta[] = [
  {
    familia: 'vigilancia',
    titulo: 'Vigilante',
    atribuicoes: [
      'Controlar a entrada e a saída de pessoas, veículos e materiais',
      'Fazer as rondas previstas e registrar cada ponto visitado',
      'Agir na ocorrência, acionar a polícia quando for o caso e preservar o local',
      'Escrever no livro do posto o que houve no turno e passá-lo a quem chega',
    ],
    base: 'Lei 14.967/2024: o vigilante tem curso de formação, reciclagem em dia e autorização da Polícia Federal.',
  },
  {
    familia: 'portaria',
    titulo: 'Porteiro',
    atribuicoes: [
      'Identificar e anunciar visitantes, prestadores e entregas',
      'Controlar o acesso de pessoas e veículos pelos portões',
      'Receber e registrar correspondências e encomendas',
      'Avisar a administração do que sair da rotina',
    ],
    base: 'A portaria controla o acesso. A vigilância do patrimônio é do vigilante (Lei 14.967/2024).',
  },
  {
    familia: 'limpeza',
    titulo: 'Auxiliar de limpeza',
    atribuicoes: [
      '**Todo dia:** pisos, sanitários, copa, lixeiras e áreas de passagem',
      '**Toda semana:** vidros ao alcance da mão, portas, corrimãos e rodapés',
      '**Todo mês:** lavagem das áreas externas, luminárias e paredes',
      'Repor os materiais de higiene e avisar antes que acabem',
    ],
  },
  {
    familia: 'bombeiro',
    titulo: 'Bombeiro civil',
    atribuicoes: [
      'Inspecionar extintores, hidrantes, alarmes e rotas de fuga',
      'Combater o princípio de incêndio e conduzir o abandono do local',
      'Prestar os primeiros socorros até a chegada do socorro público',
      'Treinar a brigada e registrar cada inspeção',
    ],
    base: 'Profissão regulamentada pela Lei 11.901/2009.',
  },
]

/**
 * The firefighter is tested first because familiaDoCargo sorts by tax family, and this extra value
 * exists only here. Part of the name is enough, so "Bombeiro civil líder" matches.
 */
export const familiaNaProposta = (cargo: string): FamiliaDoCargo | 'bombeiro' =>
  /bombeiro|brigadista/.test(normalizarTexto(cargo)) ? 'bombeiro' : familiaDoCargo(cargo)

/** As funções que a proposta tem, na ordem do catálogo. */
export function funcoesDaProposta(cargos: readonly string[]): FuncaoDaProposta[] {
  // Families portaria, vigilancia, portaria give two entries, vigilancia first. A family with no
  // entry in the catalogue adds nothing, and an empty list gives an empty result.
  const familias = new Set(cargos.map(familiaNaProposta))
  return FUNCOES_DA_PROPOSTA.filter(({ familia }) => familias.has(familia))
}
