import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useCollection } from '@/data/leituras/ganchos'
import { useFontesDaFrequencia } from '@/ponto/frequencia/useFrequencia'
import { useEmpresa } from '@/sessao/empresa'
import { useFichasDaEquipe } from '../equipe/useQuadroDaEquipe'
import { fichasSuspeitas } from '../importacao/faxinaCadastro'
import { semFreelancers } from '../vinculo'
import { montarPessoasDaLista } from './pessoasDaLista'

export const LOTACOES_ATIVAS = onde('status', 'in', ['Ativo', null])

/** Os empregados das empresas escolhidas no cabeçalho, com o que a lista mostra de cada um. */
export function useRegistrosDaLista(hoje: Dia) {
  const equipe = useFichasDaEquipe()
  const { pertenceEmpresa } = useEmpresa()
  const { data: empresas } = useCollection('empresas')
  const lotacoes = useCollection('escalas', LOTACOES_ATIVAS)
  const { data: postos } = useCollection('postos')
  const { data: clientes } = useCollection('clientes')
  const rostos = useCollection('rostos_cadastrados', onde('ativo', '==', true))
  const frequencias = useFontesDaFrequencia(postos)
  const { data: todas, ehOQuadro } = equipe

  const daEmpresa = useMemo(() => todas.filter(({ empresaId }) => pertenceEmpresa(empresaId)), [todas, pertenceEmpresa])
  const fichas = useMemo(() => semFreelancers(daEmpresa), [daEmpresa])
  const suspeitas = useMemo(
    // No quadro reduzido faltam os campos que fazem uma ficha parecer vazia.
    () => new Map(ehOQuadro ? [] : fichasSuspeitas(fichas).map(({ id, explicacao }) => [id, explicacao])),
    [fichas, ehOQuadro],
  )
  const rostosLidos = rostos.semAcesso || rostos.erro || rostos.carregando ? null : rostos.data
  // Sem elas, a equipe inteira pareceria estar na reserva técnica.
  const lotacoesLidas = lotacoes.erro || lotacoes.carregando ? null : lotacoes.data
  const pessoas = useMemo(
    () =>
      montarPessoasDaLista(
        { fichas, empresas, lotacoes: lotacoesLidas, postos, clientes, rostos: rostosLidos, suspeitas },
        hoje,
      ),
    [fichas, empresas, lotacoesLidas, postos, clientes, rostosLidos, suspeitas, hoje],
  )
  const naEquipe = useMemo(() => pessoas.filter(({ desligada }) => !desligada).length, [pessoas])
  return {
    pessoas,
    /** Também as das outras empresas, que a lista não mostra agora. */
    todas,
    lotacoes: lotacoesLidas,
    naEquipe,
    suspeitas,
    frequencias,
    freelancers: daEmpresa.length - fichas.length,
    sabeDosRostos: !rostos.semAcesso,
    variasEmpresas: empresas.length > 1,
    ehOQuadro,
    carregando: equipe.carregando,
    erro: equipe.erro,
    semAcesso: equipe.semAcesso,
  }
}
