import type { BlocoDeTexto } from './tipos'

export const MAX_TEXTO_DO_BLOCO = 2000
export const MAX_TITULO_DO_PAR = 160
export const MAX_ITENS_DO_BLOCO = 20
export const MAX_MARCA_DO_PAR = 20

export const GRUPOS_DE_TEXTO = [
  'Títulos das seções do documento',
  'Primeira página',
  'Condições comerciais',
  'Como trabalhamos',
  'O que cada função faz',
  'Medição, tecnologia e proteção',
  'Valor e escopo',
  'Apresentação',
] as const

const daApresentacao = (
  id: string,
  nome: string,
  padrao: BlocoDeTexto['padrao'],
  outros: Partial<BlocoDeTexto> = {},
): BlocoDeTexto => ({
  id,
  nome,
  padrao,
  grupo: 'Apresentação',
  onde: 'apresentacao',
  forma: 'texto',
  ocultavel: true,
  ...outros,
})

const BLOCOS_DA_APRESENTACAO: readonly BlocoDeTexto[] = [
  daApresentacao(
    'slide.capa.subtitulo',
    'Capa: o que é a proposta',
    'Segurança e serviços para {{local}}, com a conta aberta.',
  ),
  daApresentacao('slide.abertura.titulo', 'Abertura: rótulo da frase', 'O que ouvimos de vocês'),
  daApresentacao(
    'slide.postos.legenda',
    'Postos: frase abaixo do título',
    'Cada posto com a escala, o turno e as pessoas que ele exige.',
  ),
  daApresentacao('slide.tecnologia.titulo', 'Tecnologia: título', 'O que acontece no posto, vocês veem no mesmo dia'),
  daApresentacao(
    'slide.tecnologia.cartoes',
    'Tecnologia: cartões',
    [
      {
        titulo: 'Ponto por reconhecimento facial',
        texto: 'Quem assumiu o posto e a que horas, com a foto da batida.',
      },
      { titulo: 'Ronda com coordenada', texto: 'Cada ponto visitado fica gravado com hora e lugar.' },
      { titulo: 'Portal do contratante', texto: 'Escala, rondas e ocorrências em {{portal}}, sem pedir relatório.' },
    ],
    { forma: 'pares', rotulos: ['Título', 'Explicação'] },
  ),
  daApresentacao('slide.metas.titulo', 'Metas: título', 'O que medimos, e a meta de cada número'),
  daApresentacao(
    'slide.metas.legenda',
    'Metas: frase abaixo do título',
    'O relatório com estes números chega até o dia {{dia.relatorio}} de cada mês.',
  ),
  daApresentacao(
    'slide.metas.itens',
    'Metas: indicador e meta',
    [
      { titulo: 'Posto coberto', texto: '100% dos turnos; a falta se cobre em até 2 horas' },
      { titulo: 'Pontualidade', texto: '98% das entradas até o horário' },
      { titulo: 'Rondas feitas', texto: '95% das previstas, com hora e coordenada' },
      { titulo: 'Resposta do supervisor', texto: 'em até 30 minutos, a qualquer hora' },
    ],
    { forma: 'pares', rotulos: ['Indicador', 'Meta'] },
  ),
]

const BLOCOS_DO_ESCOPO: readonly BlocoDeTexto[] = [
  {
    id: 'escopo.inclui',
    grupo: 'Valor e escopo',
    nome: 'O que está incluso no valor',
    onde: 'ambos',
    forma: 'lista',
    ocultavel: true,
    padrao: [
      'Salários, encargos e benefícios da convenção coletiva',
      'Cobertura de folgas, férias e faltas',
      'Uniforme completo e equipamento de proteção',
      'Supervisão do contrato, com visitas ao posto',
      'Ponto eletrônico e relatório mensal',
      'Treinamento de entrada e reciclagem obrigatória',
    ],
  },
  {
    id: 'escopo.naoInclui',
    grupo: 'Valor e escopo',
    nome: 'O que não está incluso no valor',
    onde: 'ambos',
    forma: 'lista',
    ocultavel: true,
    padrao: [
      'Obras e adequações na guarita',
      'Manutenção de portões e câmeras do local',
      'Horas extras pedidas fora da escala',
    ],
  },
]

export const BLOCOS_DE_TEXTO: readonly BlocoDeTexto[] = [...BLOCOS_DO_ESCOPO, ...BLOCOS_DA_APRESENTACAO]

const porId: ReadonlyMap<string, BlocoDeTexto> = new Map(BLOCOS_DE_TEXTO.map(bloco => [bloco.id, bloco]))

export const blocoDoTexto = (id: string): BlocoDeTexto | undefined => porId.get(id)
