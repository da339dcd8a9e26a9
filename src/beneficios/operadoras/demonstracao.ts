/*
 * Builds the demonstration's parameters document with two contrasting companies: one with its
 * operators filled in and accepted, the other with gaps to show. The address comes from the
 * company records already generated, which is why this part must run after `cadastro`.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { DadosDaOperadora } from './tipos'

function gerar(hoje: Dia, acervo: Acervo) {
  // Both `!` depend on that order: the company must already be in `acervo`, with its address in
  // parts.
  const { cep, logradouro, numero, bairro, municipio, uf } = acervo<Empresa>('empresas').find(
    ({ id }) => id === VIGILANCIA,
  )!.enderecoPartes!
  // Counted back from `hoje`, so the acceptance stays 120 days in the past whenever the
  // demonstration is generated.
  const aceito = { em: `${somarDias(hoje, -120)}T15:00:00.000Z`, porNome: 'Departamento pessoal' }
  const pronta: DadosDaOperadora = {
    cep,
    logradouro,
    numero,
    bairro,
    cidade: municipio,
    uf,
    responsavel: 'Departamento pessoal',
    vrLocalEntrega: 'MATRIZ',
    vrNomeLocal: 'Sede',
    vrTipoLogradouro: logradouro.split(' ')[0],
    vrProdutosContratados: ['VBR', 'VBA'],
    vrCentrosCusto: [
      { codigo: 'OPERACAO', nome: 'Postos de serviço' },
      { codigo: 'ADM', nome: 'Escritório' },
    ],
    vrCentroPadrao: 'OPERACAO',
    vrDiaCredito: '1',
    rioEntrega: 'D',
    rioCidade: '01',
    rioRede: '01',
    rioTipoCartao: '01',
    compraPorSistema: { riocard: 'pacote', jae: 'portal' },
    homologado: { vr: aceito, riocard: aceito, jae: aceito },
  }
  // With no `vrLocalEntrega`, the VR card of this company has a required field to report.
  const comFaltas: DadosDaOperadora = { vrProdutosContratados: ['VBR', 'VBA'], compraPorSistema: { riocard: 'portal' } }
  return [documento('config', { id: 'dp', operadorasPorEmpresa: { [VIGILANCIA]: pronta, [SERVICOS]: comFaltas } })]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
