import type { Empresa, EsocialDaEmpresa } from '@/cadastro/tipos'

/** Uma empresa a que nada falta para as tabelas do eSocial. */
export const empresaPronta = (esocial: EsocialDaEmpresa = {}, resto: Partial<Empresa> = {}): Empresa => ({
  id: 'norte',
  nome: 'Norte',
  cnpj: '11.222.333/0001-81',
  cnaePreponderante: '8011-1/01',
  esocial: {
    iniValid: '2024-01',
    classTrib: '99',
    natJurid: '2062',
    indDesFolha: '0',
    indOptRegEletron: '1',
    fpas: '515',
    codTercs: '0115',
    ...esocial,
  },
  ...resto,
})
