import { competenciaPorExtenso } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useAnalisesDaDre } from '@/financeiro/demonstrativos/dre/useAnalisesDaDre'
import { useCadastrosDosRelatorios } from '@/financeiro/demonstrativos/useCadastrosDosRelatorios'
import { SEM_CLIENTE } from '@/financeiro/margens/margemClientes'
import { useAuth } from '@/sessao/contexto'
import { veTodosOsLocais } from '@/sessao/permissoes/limites'
import { usePainel } from '../../quadro/chao/usePainel'
import { useMesDoCartao } from '../../quadro/moldura/contextos'
import { notaSemEmpresa } from './notaSemEmpresa'

const SO_ALGUNS_LOCAIS = 'O seu acesso vê só alguns postos, e a margem se faz com o custo de todos.'

/** As mesmas margens da DRE, no mês do cartão e na empresa do painel. */
export function useMargensDoMes() {
  const { empresaDoRecorte } = usePainel()
  const mes = useMesDoCartao()
  const cadastros = useCadastrosDosRelatorios()
  const { analises, titulos, leitura } = useAnalisesDaDre(
    { de: mes, ate: mes },
    { ...cadastros, empresaId: empresaDoRecorte },
  )
  const clientes = mapaPorId(cadastros.listas.cliente)
  const { ator } = useAuth()
  const veTudo = !ator || veTodosOsLocais(ator)
  const semFolha = analises?.estimativas.semFolha
  const semEmpresa = notaSemEmpresa({
    empresaSelecionada: empresaDoRecorte,
    ...titulos,
    contratos: cadastros.contratos,
  })
  return {
    analises: veTudo ? analises : null,
    leitura: veTudo ? leitura : { carregando: false, erro: SO_ALGUNS_LOCAIS },
    /** O que dizer no lugar do número. */
    porque: (naoLeu: string) => (veTudo ? naoLeu : SO_ALGUNS_LOCAIS),
    mes: competenciaPorExtenso(mes),
    /** A análise do mesmo mês: sem ele no endereço, a DRE abriria em três. */
    dre: `/app/dre?aba=analises&de=${mes}&ate=${mes}`,
    nomeDoCliente: (id: string) => (id === SEM_CLIENTE ? 'Sem cliente' : clientes.get(id)?.nome),
    /** No começo do rodapé: da parede só se lê a primeira frase dele. */
    semFolha: semFolha ? `${semFolha} · ` : '',
    semEmpresa,
  }
}
