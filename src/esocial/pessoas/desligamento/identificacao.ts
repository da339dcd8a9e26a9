/*
 * Identifies the worker's contract in an event: takes CPF and matrícula from the ficha, checks
 * them and writes them as ideVinculo. The identity is copied into the event's entrada, so checking
 * and writing work from that copy and not from the ficha.
 */
import type { ColetorDePendencias } from '@/cadastro/esocial/pendencia'
import type { Funcionario } from '@/cadastro/tipos'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { matriculaNoEsocial } from '../../admissao/contrato'
import { fraseDoCpfInvalido } from '../../admissao/dadosPessoais'
import { localDaCorrecao } from '../../montagem/local'
import { MATRICULA, textoDoCampoDoEvento } from '../../montagem/textoDoCampo'
import { type ElementoXml, elementoXml } from '../../montagem/xml'

export interface VinculoDoEvento {
  empresaId: string
  funcionarioId: string
  /** Só os dígitos. */
  cpf: string
  matricula: string | null
}

export const vinculoDaFicha = (ficha: Funcionario, empresaId: string): VinculoDoEvento => ({
  empresaId,
  funcionarioId: ficha.id,
  cpf: soDigitos(ficha.cpf),
  matricula: matriculaNoEsocial(ficha),
})

/**
 * Problems go to the coletor, each pointing at the ficha field to correct, so a bad CPF does not
 * keep the matrícula from being checked too.
 */
export function conferirVinculo(coletor: ColetorDePendencias, { funcionarioId, cpf, matricula }: VinculoDoEvento) {
  const naFicha = (campo: string) => localDaCorrecao.ficha(funcionarioId, campo)
  if (!cpfValido(cpf)) coletor.impede('pessoa.cpf', fraseDoCpfInvalido(cpf), naFicha('cpf'))
  textoDoCampoDoEvento(coletor, matricula, { ...MATRICULA, onde: naFicha('matricula') })
}

/**
 * The schema fixes the order: cpfTrab before matricula.
 */
export const grupoIdeVinculo = ({ cpf, matricula }: VinculoDoEvento): ElementoXml =>
  elementoXml('ideVinculo', [elementoXml('cpfTrab', cpf), elementoXml('matricula', matricula)])
