import type { MudancaDeDocumento, OutroRegistro } from '@nuvem/comum/acesso'
import { ehCriacao, mudou, soMudou, temAHoraDeAgora, umaVezSo } from '@nuvem/comum/mudanca'
import { cuidaDaFolha, fechaAFolha } from '@/folha/direitos'
import type { Ator } from '@/sessao/permissoes/ator'
import { ehDaPropriaPessoa } from '@/sessao/permissoes/portal'
import { conferirContracheque } from './conferir'
import {
  COLECAO_ADESOES_CONTRACHEQUE,
  type Contracheque,
  idDoContracheque,
  LIMITE_DE_MODELOS,
  origemCongelada,
  VERSAO_DO_TERMO_DE_ADESAO,
} from './contracheque'
import { tomariaOLugarDoFechamento } from './planoDePublicacao'

const DO_COLABORADOR = ['abertoEm', 'ciencia']

/** A ciência e a primeira abertura são do colaborador: quem publica só as pode zerar. */
function publica(quem: Ator, { id, antes, depois }: MudancaDeDocumento): boolean {
  const { empresaId, competencia, tipo, funcionarioId, documento, ciencia, abertoEm } = (depois ??
    {}) as Partial<Contracheque>
  return (
    cuidaDaFolha(quem) &&
    !ciencia &&
    !abertoEm &&
    id === idDoContracheque(empresaId, competencia, tipo, funcionarioId) &&
    origemCongelada(documento?.origem) &&
    !tomariaOLugarDoFechamento(documento, (antes as Partial<Contracheque> | null)?.documento) &&
    conferirContracheque(documento).fecha
  )
}

/** A pessoa abre e responde uma vez só um papel que é dela, na hora do servidor, depois de aceitar recebê-los assim. */
export function respondeAoProprioPapel(quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean {
  const { funcionarioId, ciencia, hash } = (mudanca.depois ?? {}) as Partial<Contracheque>
  const cienciaVale = () =>
    ciencia?.uid === quem.uid &&
    ciencia.hash === hash &&
    temAHoraDeAgora(mudanca, 'ciencia.em') &&
    !!outro(COLECAO_ADESOES_CONTRACHEQUE, quem.uid)
  return (
    ehDaPropriaPessoa(quem, funcionarioId) &&
    soMudou(mudanca, [...DO_COLABORADOR, 'atualizadoEm']) &&
    umaVezSo(mudanca, DO_COLABORADOR) &&
    (!mudou(mudanca, 'abertoEm') || temAHoraDeAgora(mudanca, 'abertoEm')) &&
    (!mudou(mudanca, 'ciencia') || cienciaVale())
  )
}

export const gravaContracheque = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean =>
  publica(quem, mudanca) || respondeAoProprioPapel(quem, mudanca, outro)

export function gravaConfigDeContracheques(quem: Ator, { depois }: MudancaDeDocumento): boolean {
  const modelos = depois?.modelos ?? []
  return fechaAFolha(quem) && Array.isArray(modelos) && modelos.length <= LIMITE_DE_MODELOS
}

export const gravaAdesao = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  ehCriacao(mudanca) &&
  mudanca.id === quem.uid &&
  mudanca.depois?.uid === quem.uid &&
  mudanca.depois.versao === VERSAO_DO_TERMO_DE_ADESAO &&
  temAHoraDeAgora(mudanca, 'em') &&
  ehDaPropriaPessoa(quem, mudanca.depois.funcionarioId)
