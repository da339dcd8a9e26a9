/**
 * Pairs option keys with the Portuguese labels for the base of insalubridade and for how many
 * adicionais a person receives.
 */
export const BASES_DA_INSALUBRIDADE = {
  'minimo-nacional': 'Salário mínimo nacional',
  'minimo-estadual': 'Salário mínimo estadual',
  'piso-categoria': 'Piso do cargo',
  'valor-fixo': 'Um valor fixo',
  'salario-contratual': 'Salário da pessoa',
}

export const QUANTOS_ADICIONAIS = { um: 'Recebe um só (art. 193, § 2º)', ambos: 'Recebe os dois' }
