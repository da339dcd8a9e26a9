/*
 * Handles an address held in separate parts: tells whether it has content, writes it on one line,
 * and completes it from a CEP lookup. The functions return new values and leave their input as it
 * was.
 */
import type { RespostaDoCep } from '@/data/endereco/endereco'
import { ufValida } from '@/data/endereco/ufs'
import { mascaraDeCep } from '@/data/texto/cep'
import type { EnderecoEmPartes } from '../tipos'
import { digitosDeFora, textoLimpo } from './textoDeFora'

/**
 * One object shared by those who import it, so copy it with a spread instead of changing it.
 */
export const ENDERECO_VAZIO: EnderecoEmPartes = {
  cep: '',
  logradouro: '',
  numero: '',
  complemento: '',
  bairro: '',
  municipio: '',
  uf: '',
  ibge: '',
}

/**
 * The ibge code does not count: an address holding only that code is still blank.
 */
export const enderecoPreenchido = ({ ibge: _, ...partes }: EnderecoEmPartes): boolean =>
  Object.values(partes).some(parte => parte.trim() !== '')

/**
 * Blank parts drop out before joining, so no separator is left hanging.
 */
const juntar = (partes: string[], separador: string): string =>
  partes
    .map(parte => parte.trim())
    .filter(Boolean)
    .join(separador)

/** "Rua A, 10 — Centro, Recife/PE, 50000-000". */
export function enderecoEmLinha({
  cep,
  logradouro,
  numero,
  complemento,
  bairro,
  municipio,
  uf,
}: EnderecoEmPartes): string {
  const comMascara = mascaraDeCep(cep)
  // A full masked CEP has nine characters, as in "50000-000"; a partial one is left out.
  const lugar = [bairro, juntar([municipio, uf], '/'), comMascara.length === 9 ? comMascara : '']
  return juntar([juntar([logradouro, numero, complemento], ', '), juntar(lugar, ', ')], ' — ')
}

/** A rua e o bairro digitados ficam; a cidade é a do CEP. */
export function completarPeloCep(partes: EnderecoEmPartes, resposta: RespostaDoCep): EnderecoEmPartes {
  const municipio = textoLimpo(resposta.localidade) || partes.municipio
  const uf = ufValida(resposta.uf) || partes.uf
  // An old ibge code may stay only while city and state are unchanged; otherwise it would point to
  // the previous city.
  const mesmaCidade = municipio === partes.municipio && uf === partes.uf
  return {
    ...partes,
    logradouro: partes.logradouro.trim() ? partes.logradouro : textoLimpo(resposta.logradouro),
    bairro: partes.bairro.trim() ? partes.bairro : textoLimpo(resposta.bairro),
    municipio,
    uf,
    ibge: digitosDeFora(resposta.ibge, 7) || (mesmaCidade ? partes.ibge : ''),
  }
}
