/*
 * Supplies a fictitious person's values for previewing a text, with the real company's name, CNPJ
 * and address where they are filled in.
 */
import type { Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCnpj } from '@/data/texto/documento'
import { dataPorExtenso, type ValoresDaPessoa } from './camposDaFicha'

/** Para se ver um texto antes de o enviar a alguém. */
export function valoresDeExemplo(empresa: Empresa | undefined, nomeDaEmpresa: string): ValoresDaPessoa {
  // Both date values come from this one day, so the short and long forms agree.
  const data = diaBr(hoje())
  // Company values fall back with `||`, so an empty string also gives way to the example.
  return {
    nome: 'Ana Beatriz Moura',
    primeiro_nome: 'Ana',
    cpf: '529.982.247-25',
    rg: '12.345.678-9',
    matricula: '0042',
    cargo: 'Vigilante',
    admissao: '05/03/2024',
    posto: 'Posto de exemplo',
    cliente: 'Cliente de exemplo',
    empresa: empresa?.nome || nomeDaEmpresa || 'Sua empresa',
    cnpj: formatarCnpj(empresa?.cnpj) || '00.000.000/0001-00',
    endereco_empresa: empresa?.endereco || 'Endereço da empresa',
    data,
    data_extenso: dataPorExtenso(data),
    cidade: 'Rio de Janeiro',
  }
}
