/*
 * Builds the AFD text files, one per clock device, from the numbered records of a period.
 * `gerarArquivosAfd` drops records without NSR or date, groups the rest by device and hands each
 * group to `conteudoDoAfd`, which writes header, records and trailer. Fields are located by
 * column, so each one is cut or padded to a fixed width. The remaining functions find which
 * company a person belonged to when a record was made.
 */
import { empresaNoDia } from '@/cadastro/contrato/empresaDeOrigem'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmMs, diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import { diaBr, horaComSegundos } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type { Ponto } from '../tipos'

export interface ArquivoAfd {
  dispositivoId: string
  nomeArquivo: string
  conteudo: string
  marcacoes: number
}

type Marcacao = Pick<Ponto, 'nsr' | 'data' | 'funcionarioId' | 'dispositivoId'>
type Pessoas = ReadonlyMap<
  string,
  Pick<Funcionario, 'pis' | 'empresaId' | 'empresasAnteriores' | 'transferenciaId' | 'esocial'>
>
type Empregador = Partial<Pick<Empresa, 'nome' | 'cnpj'>>

/**
 * Keeps the leftmost digits and pads with zeros on the left: `123.45678.90-0` at width 12 becomes
 * `012345678900`, and a missing PIS becomes twelve zeros.
 */
const numerico = (valor: unknown, largura: number): string => soDigitos(valor).slice(0, largura).padStart(largura, '0')

// Uma quebra de linha no nome partiria o cabeçalho em dois, e deslocaria o arquivo inteiro.
const texto = (valor: string, largura: number): string =>
  valor
    .replace(/[\p{Cc}\p{Zl}\p{Zp}]/gu, ' ')
    .slice(0, largura)
    .padEnd(largura)

/**
 * An instant is converted to the local day first: 01:05 UTC on March 11 gives `10032026`.
 */
const ddmmaaaa = (diaOuInstante: string | Date): string => numerico(diaBr(diaOuInstante), 8)

/**
 * Compares with undefined and null instead of testing truthiness, because 0 is an accepted number.
 */
const temNsr = ({ nsr }: Marcacao): boolean => nsr !== undefined && nsr !== null

/** Também a que o DP desconsiderou: o arquivo fiscal guarda o que o relógio registrou. */
export const vaiNoArquivo = (batida: Marcacao): boolean => temNsr(batida) && !!batida.data

/**
 * Filters again although `gerarArquivosAfd` already did, since it can also be called directly.
 * Both use the same condition, so `marcacoes` matches the total in the trailer.
 */
export function conteudoDoAfd(
  batidas: readonly Marcacao[],
  pessoas: Pessoas,
  { cnpj, nome }: Empregador,
  de: Dia,
  ate: Dia,
): string {
  // A single instant supplies both date and time, so the header cannot mix two days around
  // midnight.
  const agora = new Date(agoraEmMs())
  const cabecalho = [
    '00000000011',
    limparDocumento(cnpj).slice(0, 14).padStart(14, '0'),
    '000000000000',
    texto(nome || 'EMPREGADOR', 150),
    ...[de, ate, agora].map(ddmmaaaa),
    numerico(horaComSegundos(agora), 6),
  ]
  // `filter` returns a new array, so sorting leaves the caller's list untouched, and it has
  // already removed the records without an NSR. Each line has 9 + 1 + 8 + 4 + 12 = 34 columns.
  const linhas = batidas
    .filter(vaiNoArquivo)
    .sort((a, b) => a.nsr! - b.nsr!)
    .map(
      ({ nsr, data, funcionarioId }) =>
        `${numerico(nsr, 9)}3${ddmmaaaa(data)}${numerico(horaDoInstante(data), 4)}${numerico(pessoas.get(funcionarioId)?.pis, 12)}`,
    )
  // The trailer counts only the records, not the header or itself, and no line break follows it.
  return [cabecalho.join(''), ...linhas, `9999999999${numerico(linhas.length, 9)}`].join('\r\n')
}

/** Um arquivo por aparelho: cada um conta os seus NSR, e juntos repetiriam números. */
export const gerarArquivosAfd = (
  batidas: readonly Marcacao[],
  pessoas: Pessoas,
  empresa: Empregador,
  de: Dia,
  ate: Dia,
): ArquivoAfd[] =>
  [...agruparPor(batidas.filter(vaiNoArquivo), ({ dispositivoId }) => dispositivoId?.trim() || 'sem-aparelho')]
    .sort(([a], [b]) => compararTexto(a, b))
    .map(([dispositivoId, dele]) => ({
      dispositivoId,
      nomeArquivo: `AFD_${limparDocumento(empresa.cnpj)}_${dispositivoId.replace(/[^\w-]/g, '')}_${ddmmaaaa(de)}-${ddmmaaaa(ate)}.txt`,
      conteudo: conteudoDoAfd(dele, pessoas, empresa, de, ate),
      marcacoes: dele.length,
    }))

/** A empresa em que a pessoa estava quando bateu. */
export const empresaDaBatida = (
  { funcionarioId, data }: Pick<Marcacao, 'funcionarioId' | 'data'>,
  pessoas: Pessoas,
): string | undefined => empresaNoDia(pessoas.get(funcionarioId) ?? {}, diaNoFuso(data))

/**
 * Lists the devices whose numbered records belong to people of more than one company, since a
 * generated file names a single employer in its header.
 */
export function aparelhosComVariasEmpresas(
  batidas: readonly Marcacao[],
  pessoas: Pessoas,
): { dispositivoId: string; empresas: number }[] {
  // Records without a known company count as one more group, so a device with one company and one
  // unlinked person reports 2.
  const empresaDe = (batida: Marcacao) => empresaDaBatida(batida, pessoas)?.trim() || '(sem empresa)'
  const numeradas = batidas.filter(batida => temNsr(batida) && batida.dispositivoId)
  return [...agruparPor(numeradas, ({ dispositivoId }) => dispositivoId!)]
    .map(([dispositivoId, dele]) => ({ dispositivoId, empresas: new Set(dele.map(empresaDe)).size }))
    .filter(({ empresas }) => empresas > 1)
}
