import type { Despesa } from '@/data/lancamentos/despesa'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { useImprimir } from '@/data/papel/useImprimir'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { useContas } from '../contas/useContas'
import { saidasDaDespesa } from '../demonstrativos/dinheiroDosTitulos'
import { contaDasBaixas } from '../papeis/contaDasBaixas'
import { nomesDasPartes } from '../papeis/nomesDasPartes'
import { papelComprovanteDePagamento } from '../papeis/papelComprovanteDePagamento'
import type { DespesasDoRelatorio } from '../papeis/papelContasAPagar'
import { destinoPorExtenso, valorDoDestino } from './destinos'
import { useCadastrosDasDespesas } from './useCadastrosDasDespesas'

export function useImpressaoDasDespesas() {
  const [mostrar, marca] = [useImprimir(), useMarcaDoFinanceiro()]
  const { gravar } = useGravacao()
  const { contas, ...dasContas } = useContas()
  const { categoriaDe, nomeDoDestino, empresas, leitura } = useCadastrosDasDespesas()
  // Sem os nomes, o papel diria "Estrutura" do que é de um posto.
  const dosNomes = estadoDasLeituras(leitura, dasContas)
  const destinoDe = (parte: Despesa) => nomeDoDestino(valorDoDestino(parte))
  const nomeDaCategoria = (despesa: Despesa) => nomesDasPartes(despesa, categoriaDe)
  const nomeDoPosto = (despesa: Despesa) => nomesDasPartes(despesa, destinoDe)

  const comprovante = useDepoisDeLer(dosNomes, (despesa: Despesa) => {
    const empresa = empresas.find(({ id }) => id === despesa.empresaId)
    const html = papelComprovanteDePagamento({
      despesa,
      categoriaNome: nomeDaCategoria(despesa),
      postoNome: nomesDasPartes(despesa, parte => destinoPorExtenso(parte, destinoDe(parte))),
      contaApelido: contaDasBaixas(saidasDaDespesa(despesa), contas),
      marca: empresa ? marcaDoPapelFinanceiro(empresa) : marca,
    })
    mostrar(html, 'o comprovante')
    return null
  })

  const relatorio = useDepoisDeLer(
    dosNomes,
    (papel: (dados: DespesasDoRelatorio) => string, despesas: readonly Despesa[], filtros: string[]) => {
      mostrar(papel({ despesas, nomeDaCategoria, nomeDoPosto, filtros, marca }))
      return null
    },
  )

  return {
    comprovante: (despesa: Despesa) => void gravar(() => comprovante(despesa), 'imprimir o comprovante', despesa.id),
    relatorio: (...pedido: Parameters<typeof relatorio>) =>
      void gravar(() => relatorio(...pedido), 'imprimir o relatório'),
  }
}
