import type { Prestador, RespostaExtra } from '@/cadastro/prestador'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { VIGILANTE } from '../noite/textosDosLinks'
import type { CampoDeCadastro, EventosConfig } from '../tipos'

export interface CampoFixoDoCadastro {
  id: string
  rotulo: string
  ajuda: string
  /** Sempre obrigatório, diga o ambiente o que disser. */
  porLei: boolean
  /** Vazia: para todos. */
  soParaFuncoes: readonly string[]
}

/** Do cadastro de quem trabalha por evento, o que o ambiente pode passar a exigir. */
export const CATALOGO_DE_CAMPOS: readonly CampoFixoDoCadastro[] = [
  {
    id: 'foto',
    rotulo: 'Foto do rosto',
    ajuda: 'É por ela que a porta reconhece a pessoa.',
    porLei: false,
    soParaFuncoes: [],
  },
  {
    id: 'dataNascimento',
    rotulo: 'Data de nascimento',
    ajuda: 'Vai no contrato e no recibo.',
    porLei: false,
    soParaFuncoes: [],
  },
  { id: 'endereco', rotulo: 'Endereço', ajuda: 'Rua, número e bairro.', porLei: false, soParaFuncoes: [] },
  { id: 'email', rotulo: 'E-mail', ajuda: 'Para onde vão os convites.', porLei: false, soParaFuncoes: [] },
  {
    id: 'cnv',
    rotulo: 'CNV (número e validade)',
    ajuda: 'A carteira nacional do vigilante, da Polícia Federal.',
    porLei: true,
    soParaFuncoes: [VIGILANTE],
  },
  {
    id: 'reciclagem',
    rotulo: 'Reciclagem',
    ajuda: 'O vencimento do curso, que se renova a cada dois anos.',
    porLei: true,
    soParaFuncoes: [VIGILANTE],
  },
]

type Config = Pick<EventosConfig, 'camposObrigatorios' | 'camposCadastro'> | null | undefined
type Funcoes = readonly string[] | null | undefined

const valePara = (soParaFuncoes: readonly string[] | undefined, funcoes: Funcoes): boolean =>
  !soParaFuncoes?.length || !!funcoes?.some(f => soParaFuncoes.includes(f))

/** Os campos fixos que esta pessoa tem de ter. */
export const camposExigidos = (config: Config, funcoes: Funcoes): CampoFixoDoCadastro[] =>
  CATALOGO_DE_CAMPOS.filter(
    c => (c.porLei || config?.camposObrigatorios?.includes(c.id)) && valePara(c.soParaFuncoes, funcoes),
  )

/** Os campos do ambiente que se perguntam a esta pessoa. */
export const camposExtrasPara = (config: Config, funcoes: Funcoes): CampoDeCadastro[] =>
  (config?.camposCadastro ?? []).filter(c => c.ativo !== false && valePara(c.soParaFuncoes, funcoes))

const emBranco = (texto: unknown): boolean => !String(texto ?? '').trim()

const FALTA: Readonly<Record<string, (p: Partial<Prestador>) => boolean>> = {
  foto: p => !p.temBiometria && !p.fotoUrl,
  dataNascimento: p => !ehDiaIso(p.dataNascimento),
  endereco: p => emBranco(p.endereco),
  email: p => emBranco(p.email),
  cnv: p => emBranco(p.cnvNumero) || !ehDiaIso(p.cnvValidade),
  reciclagem: p => !ehDiaIso(p.reciclagemValidade),
}

/** "Não" e zero são respostas. */
/** O que se respondeu a um campo do cadastro, como se lê numa ficha. */
export function respostaEmTexto(campo: Pick<CampoDeCadastro, 'tipo'> | undefined, resposta?: RespostaExtra): string {
  if (typeof resposta === 'boolean') return resposta ? 'Sim' : 'Não'
  if (Array.isArray(resposta)) return resposta.join(', ')
  return campo?.tipo === 'data' && ehDiaIso(resposta) ? diaBr(resposta) : String(resposta ?? '').trim()
}

export const semResposta = (resposta: RespostaExtra | null | undefined): boolean =>
  Array.isArray(resposta)
    ? !resposta.length
    : typeof resposta === 'string'
      ? !resposta.trim()
      : (resposta ?? null) === null

/** Só as respostas dos campos que se perguntam a quem tem estas funções. */
export const extrasParaGravar = (
  extras: Readonly<Record<string, RespostaExtra>>,
  config: Config,
  funcoes: Funcoes,
): Record<string, RespostaExtra> =>
  Object.fromEntries(
    camposExtrasPara(config, funcoes).flatMap(({ id }) => (semResposta(extras[id]) ? [] : [[id, extras[id]!]])),
  )

export interface ItemEmFalta {
  id: string
  rotulo: string
  porLei: boolean
  /** Do ambiente, e não do catálogo. */
  extra?: CampoDeCadastro
}

/** O que falta no cadastro de uma pessoa: nunca barra ninguém, só se mostra e se pede. */
export function camposEmFalta(pessoa: Partial<Prestador>, config: Config): ItemEmFalta[] {
  return [
    ...camposExigidos(config, pessoa.funcoes)
      .filter(c => FALTA[c.id]!(pessoa))
      .map(({ id, rotulo, porLei }) => ({ id, rotulo, porLei })),
    ...camposExtrasPara(config, pessoa.funcoes)
      .filter(c => c.obrigatorio && semResposta(pessoa.camposExtras?.[c.id]))
      .map(extra => ({ id: extra.id, rotulo: extra.rotulo, porLei: false, extra })),
  ]
}

const MAIOR_RESPOSTA = 2000

/** Por que a resposta não serve; nula quando serve. */
export function problemaDoExtra(
  { rotulo, tipo, obrigatorio, opcoes = [] }: CampoDeCadastro,
  resposta: RespostaExtra | undefined,
): string | null {
  if (semResposta(resposta)) return obrigatorio ? `Falta preencher "${rotulo}".` : null
  const escolhidas = Array.isArray(resposta) ? resposta : [resposta]
  const foraDaLista = (tipo === 'escolha' || tipo === 'multipla') && escolhidas.some(r => !opcoes.includes(String(r)))
  if (foraDaLista) return `Escolha uma das opções de "${rotulo}".`
  if (tipo === 'data' && !ehDiaIso(resposta)) return `A data de "${rotulo}" não existe.`
  if (tipo === 'numero' && !Number.isFinite(Number(String(resposta).replace(',', '.'))))
    return `"${rotulo}" precisa ser um número.`
  return String(resposta).length > MAIOR_RESPOSTA ? `"${rotulo}" ficou comprido demais.` : null
}

/** O da primeira resposta que não serve; nulo quando todas servem. */
export const problemaDosExtras = (
  campos: readonly CampoDeCadastro[],
  respostas: Readonly<Record<string, RespostaExtra>>,
): string | null => campos.map(campo => problemaDoExtra(campo, respostas[campo.id])).find(Boolean) ?? null
