/*
 * Gathers what the absences tab needs when only the person is at hand. `AusenciasDaFicha` starts
 * from the form and goes on only with a saved record, since the reads need its id; `AusenciasDe`
 * then reads the absences and the postings with the same filter and passes them to `AusenciasTab`,
 * with the post taken from the active posting.
 */
import { onde } from '@nuvem/cliente/banco'
import { useOcorrencias } from '@/cadastro/equipe/useOcorrencias'
import type { PropsDaAba } from '@/cadastro/ficha/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { AusenciasTab } from './AusenciasTab'

interface Props {
  pessoa: Pick<Funcionario, 'id' | 'empresaId' | 'empresasAnteriores'>
  /** Escolheu-se a pessoa para lhe lançar uma ausência: o formulário vem já aberto. */
  paraRegistrar?: boolean
}

/** A aba com as leituras dela, para quem só tem a pessoa em mãos. */
export function AusenciasDe({ pessoa, paraRegistrar }: Props) {
  const { id } = pessoa
  const { ator } = useAuth()
  const dela = onde('funcionarioId', '==', id)
  const ausencias = useOcorrencias(AUSENCIAS, dela)
  const lotacoes = useCollection('escalas', dela)
  const erro = ausencias.erro ?? lotacoes.erro
  // The error comes before the loading test, so one failed read shows at once even while the other
  // is still on its way.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as ausências')} />
  if (ausencias.carregando || lotacoes.carregando) return <Esqueleto linhas={3} altura="h-12" />
  // The `key` mounts the tab anew for each person. Without it, an open registration window would
  // stay open over the next one, and `paraRegistrar`, read only on mounting, would be ignored.
  return (
    <AusenciasTab
      key={id}
      funcionarioId={id}
      postoId={lotacaoAtivaPorPessoa(lotacoes.data).get(id)?.postoId}
      autor={ator?.nome ?? ''}
      ausencias={ausencias.data}
      quemPaga={pessoa}
      paraRegistrar={paraRegistrar}
    />
  )
}

export const AusenciasDaFicha = ({ ficha: { guardada } }: PropsDaAba) => (
  <SecaoDaPagina>
    {guardada ? (
      <AusenciasDe pessoa={guardada} />
    ) : (
      <NotaDoFormulario>Cadastre a pessoa primeiro: as ausências se lançam depois de a ficha existir.</NotaDoFormulario>
    )}
  </SecaoDaPagina>
)
