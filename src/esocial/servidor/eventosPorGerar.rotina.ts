import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { tentarDeNovo } from './tentarDeNovo'

/** O que faltava pode ter chegado de outro lado: o CBO de um cargo, o sindicato da empresa. */
export default rotinaPorAmbiente({
  quando: '20 5 * * *',
  executar: ({ ambiente }, { banco }) => tentarDeNovo(banco, ambiente),
})
