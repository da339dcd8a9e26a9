import { rotina } from '@nuvem/servidor/funcoes/funcao'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { lerAjustesDoUso } from '../ajustesDoUso'
import { consolidarMes, fecharMesesAntigos } from './consolidarMes'
import { guardarRetrato } from './guardarRetrato'

/** O servidor que só trabalha em dias úteis fecha na segunda-feira o retrato de sexta. */
const DIAS_PARA_TRAS = 7

export default rotina({
  quando: '20 4 * * *',
  async executar(meios) {
    await consolidarMes(meios.banco, somarDias(hoje(), -2))
    await fecharMesesAntigos(meios.banco, hoje())
    const { monitoramentoLigado } = lerAjustesDoUso(await meios.banco.ler('uso_dados_config/geral'))
    for (let dias = DIAS_PARA_TRAS; dias > 0; dias--) {
      const dia = somarDias(hoje(), -dias)
      // O que se pediu na tela a meio do dia ficaria pela metade, ao lado do dia inteiro dos clientes.
      const quer = monitoramentoLigado || (await meios.banco.ler(`uso_dados_projeto/${dia}`))
      if (quer && (await meios.uso.lerDia(dia))) await guardarRetrato(meios, dia)
    }
  },
})
