/*
 * Turns an order for a VR file into the data the writer needs, plus the notices for the user. The
 * company's settings give the delivery places, cost centres, product and credit day; each person
 * becomes a beneficiary, and the codes those people use then decide which places and centres go
 * along. Nothing is written here: gerarArquivoVR takes the resulting entrada.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { diaEHoraLocal } from '../arquivoDaOperadora'
import { sexoDaFicha, soAsFrases } from '../arquivos/pessoa'
import { diaDoMesDeUso, doisDigitos, emLatin1 } from '../arquivos/posicional'
import type { PedidoDeArquivo, PessoaDoArquivo } from '../arquivos/tipos'
import type { DadosDaOperadora } from '../tipos'
import { normalizarCodigo } from '../valores'
import type { CabecalhoDoArquivoVR } from './conferirCabecalho'
import { avisoDoLocalVR, centrosDeCustoVR, type LocalDaVR, locaisDeEntregaVR } from './locais'
import { diaDoCreditoVR } from './previaDoArquivo'
import { produtoDoVale } from './produtos'

export interface BeneficiarioDaVR {
  cpf: string
  nome: string
  matricula: string
  nascimento: string
  valorCentavos: number
  /** Só quando não é o local padrão. */
  localEntrega?: string
  centroCusto?: string
  sexo?: string
  nomeCartao?: string
  faixaSalarial?: string
}

export interface EntradaDoArquivoVR extends CabecalhoDoArquivoVR {
  dataAgendamento: Dia
  geradoEm: Date
  beneficiarios: BeneficiarioDaVR[]
}

export const LETRAS_NO_CARTAO = 24
/**
 * In capitals because the name is upper-cased before it is split; in small letters no particle
 * would match.
 */
const PARTICULAS = new Set(['DA', 'DE', 'DO', 'DAS', 'DOS', 'E'])

/**
 * Shortens only what does not fit 24 positions: the words between first and last become initials
 * and the particles drop out. MARIA APARECIDA DOS SANTOS OLIVEIRA has 35 characters and becomes
 * MARIA A S OLIVEIRA, with 18. If even that is too long, first and last name remain, cut at 24.
 */
export function nomeAbreviadoNoCartao(nome: string): string {
  const inteiro = emLatin1(nome.toUpperCase())
  const [primeiro, ...doMeio] = inteiro.split(' ')
  // Takes the last name out of doMeio, so a single-word name leaves it undefined and is just cut.
  const ultimo = doMeio.pop()
  if (inteiro.length <= LETRAS_NO_CARTAO || !ultimo) return inteiro.slice(0, LETRAS_NO_CARTAO)
  const iniciais = doMeio.filter(palavra => !PARTICULAS.has(palavra)).map(palavra => palavra[0])
  const comIniciais = [primeiro, ...iniciais, ultimo].join(' ')
  return comIniciais.length <= LETRAS_NO_CARTAO
    ? comIniciais
    : `${primeiro} ${ultimo}`.slice(0, LETRAS_NO_CARTAO).trim()
}

function beneficiario({ func, postoId, carregarCentavos }: PessoaDoArquivo, dados: DadosDaOperadora): BeneficiarioDaVR {
  const local = normalizarCodigo(dados.vrLocalPorPosto?.[postoId ?? ''])
  // The posto's centre comes first and the company's default fills in; with neither, centroCusto
  // is left out.
  const centro = normalizarCodigo(dados.vrCentroPorPosto?.[postoId ?? '']) || normalizarCodigo(dados.vrCentroPadrao)
  return {
    cpf: func.cpf ?? '',
    nome: emLatin1(func.nome),
    matricula: func.matricula ?? '',
    nascimento: func.dataNasc ?? '',
    valorCentavos: carregarCentavos,
    sexo: sexoDaFicha(func),
    ...(local && local !== normalizarCodigo(dados.vrLocalEntrega) && { localEntrega: local }),
    ...(centro && { centroCusto: centro }),
    ...(dados.vrNomeNoCartao === 'abreviado' && { nomeCartao: nomeAbreviadoNoCartao(func.nome ?? '') }),
  }
}

const avisosDosLocais = (locais: readonly LocalDaVR[], usados: ReadonlySet<string>): string[] => [
  ...locais
    .filter(({ codigo, padrao, cadastro }) => !padrao && !cadastro && usados.has(codigo))
    .map(
      ({ codigo }) =>
        `o local de entrega "${codigo}" vai só com o código (sem o endereço) — ele tem de estar cadastrado no portal da VR, senão a VR recusa quem for para ele.`,
    ),
  ...[...usados]
    .filter(usado => !locais.some(({ codigo }) => codigo === usado))
    .map(
      codigo =>
        `o local de entrega "${codigo}" (de um posto) não está na lista de locais da empresa — ele tem de estar cadastrado no portal da VR.`,
    ),
]

export function entradaDoArquivoVR({
  dados,
  cnpj,
  razaoSocial,
  pessoas,
  competencia,
  agora,
  beneficio,
}: PedidoDeArquivo) {
  const hoje = diaEHoraLocal(agora).dia
  const dia = diaDoCreditoVR(dados)
  const credito = diaDoMesDeUso(competencia, dia)
  // A credit due today has not passed and keeps its date; an earlier one moves to today.
  const passou = credito < hoje
  const locais = locaisDeEntregaVR(dados)
  // locaisDeEntregaVR puts the default first and never returns an empty list, which is why the
  // index needs no check.
  const padrao = locais[0]!.codigo
  const beneficiarios = pessoas.map(pessoa => beneficiario(pessoa, dados))
  // A person without localEntrega counts for the default place; otherwise its record would be
  // missing from the file.
  const locaisUsados = new Set(beneficiarios.map(({ localEntrega }) => localEntrega ?? padrao))
  const centrosUsados = new Set(beneficiarios.map(({ centroCusto }) => centroCusto))
  const entrada: EntradaDoArquivoVR = {
    cnpj,
    razaoSocial,
    localEntrega: padrao,
    produto: produtoDoVale(beneficio === 'VA' ? 'VA' : 'VR', dados),
    locais: locais.flatMap(({ codigo, cadastro }) => (cadastro && locaisUsados.has(codigo) ? cadastro : [])),
    centrosDeCusto: centrosDeCustoVR(dados).filter(({ codigo }) => centrosUsados.has(codigo)),
    dataAgendamento: passou ? hoje : credito,
    geradoEm: agora,
    beneficiarios,
  }
  const avisos = soAsFrases([
    passou &&
      `o dia ${doisDigitos(dia)} da competência já passou — o crédito vai agendado para hoje (${diaBr(hoje)}); a VR não aceita data no passado.`,
    ...avisosDosLocais(locais, locaisUsados),
    avisoDoLocalVR(dados),
  ])
  return { entrada, avisos, hoje }
}
