import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useToast } from '@/data/ui/avisos/toasts'
import { useContas } from '../contas/useContas'
import type { Despesa } from '../despesa'
import { marcaDoPapelFinanceiro } from '../papeis/convencoes'
import { papelComprovanteDePagamento } from '../papeis/papelComprovanteDePagamento'
import type { DespesasDoRelatorio } from '../papeis/papelContasAPagar'
import { useImprimir } from '../papeis/useImprimir'
import { useMarcaDoFinanceiro } from '../papeis/useMarcaDoFinanceiro'
import { abrirRateios } from '../rateio'
import { valorDoDestino } from './destinos'
import { useCadastrosDasDespesas } from './useCadastrosDasDespesas'

export function useImpressaoDasDespesas() {
  const [mostrar, marca, notificar] = [useImprimir(), useMarcaDoFinanceiro(), useToast()]
  const { contas, ...dasContas } = useContas()
  const { categoriaDe, nomeDoDestino, empresas, leitura } = useCadastrosDasDespesas()
  // Sem os nomes, o papel diria "Estrutura" do que é de um posto.
  const faltaLer = oQueFaltaLer(estadoDasLeituras(leitura, dasContas))
  const imprimir = (html: string, oQue?: string) => (faltaLer ? notificar(faltaLer, 'error') : mostrar(html, oQue))
  /** Uma conta dividida diz os nomes de todas as partes. */
  const dasPartes = (nomeDe: (parte: Despesa) => string | undefined) => (despesa: Despesa) =>
    [...new Set(abrirRateios([despesa]).despesas.map(nomeDe))].filter(Boolean).join(', ')
  const nomeDaCategoria = dasPartes(categoriaDe)
  const nomeDoPosto = dasPartes(parte => nomeDoDestino(valorDoDestino(parte)))

  function comprovante(despesa: Despesa) {
    const empresa = empresas.find(({ id }) => id === despesa.empresaId)
    const html = papelComprovanteDePagamento({
      despesa,
      categoriaNome: nomeDaCategoria(despesa),
      postoNome: nomeDoPosto(despesa),
      contaApelido: contas.find(({ id }) => id === despesa.contaBancariaId)?.apelido,
      marca: empresa ? marcaDoPapelFinanceiro(empresa) : marca,
    })
    imprimir(html, 'o comprovante')
  }

  const relatorio = (papel: (dados: DespesasDoRelatorio) => string, despesas: readonly Despesa[], filtros: string[]) =>
    imprimir(papel({ despesas, nomeDaCategoria, nomeDoPosto, filtros, marca }))

  return { comprovante, relatorio }
}
