/*
 * Supplies test data: a cargo list and a builder of a complete ficha. The second argument merges
 * into the default esocial block, but the first is spread last, so an esocial given there replaces
 * the whole block.
 */
import type { Cargo, EsocialDaFicha, Funcionario } from '@/cadastro/tipos'

/**
 * Same name as the cargo in fichaPronta, so the two can be used together.
 */
export const CARGOS_COM_CBO: Cargo[] = [{ nome: 'Vigilante', cbo: '5173-30' }]

/** Uma ficha a que nada falta para a admissão. */
export const fichaPronta = (resto: Partial<Funcionario> = {}, esocial: EsocialDaFicha = {}): Funcionario => ({
  id: 'ana',
  empresaId: 'norte',
  nome: 'Ana Beatriz Lima',
  cpf: '123.456.789-09',
  dataNasc: '1990-05-17',
  cep: '20920-040',
  logradouro: 'Rua do Mirante',
  uf: 'rj',
  estadoCivil: 'Viúvo(a)',
  tel: '(21) 99876-5432',
  matricula: '1001',
  admissao: '2026-03-02',
  vinculo: 'CLT - Prazo Indeterminado',
  cargo: 'Vigilante',
  salarioCentavos: 212_540,
  esocial: {
    sexo: 'F',
    racaCor: '3',
    grauInstr: '07',
    paisNascto: '105',
    paisNac: '105',
    codMunicEndereco: '3304557',
    cnpjSindCategProf: '11444777000161',
    jornada: { tpJornada: '2', qtdHrsSem: 42, horNoturno: false, dscJorn: '12x36, das 07:00 às 19:00' },
    ...esocial,
  },
  ...resto,
})
