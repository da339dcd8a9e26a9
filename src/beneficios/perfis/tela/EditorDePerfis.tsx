/*
 * Puts together the benefit profile section of the parameters screen: a table of functions,
 * warnings about companies in the PAT, the list of profiles and the panel of the chosen one.
 * usePerfisEmEdicao holds the draft profiles and the choice, and the coverage is computed from
 * that draft and the active records. The coverage rows feed both the table and the panel. After a
 * profile is given to people, those two call recontar through aoGravar, which refreshes the usage
 * shown in the list.
 */
import { type ParametrosDoDp, useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { BotaoAdicionar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { BlocoDosParametros } from '@/folha/parametros/tela/BlocoDosParametros'
import type { PropsDaAba } from '@/folha/parametros/tela/useRascunhoDosParametros'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { emPessoas } from '../grupo'
import { useCobertura, useDivergenciasNoPat, useFichasAtivas } from '../useQuadroDosPerfis'
import { useUsoDosPerfis } from '../useRemocaoDePerfis'
import { valorPorExtenso } from '../valoresDoPerfil'
import { DetalheDoPerfil } from './DetalheDoPerfil'
import { ListaDePerfis } from './ListaDePerfis'
import { TabelaDasFuncoes } from './TabelaDasFuncoes'
import { usePerfisEmEdicao } from './usePerfisEmEdicao'

/**
 * Shows one note for each entry from useDivergenciasNoPat, keyed by company and benefit together
 * because one company may differ in more than one benefit. A company that is not found, or has no
 * name, is called "A empresa".
 */
function DivergenciasNoPat({ fichas, config }: { fichas: Funcionario[]; config: ParametrosDoDp }) {
  const empresas = useCollection('empresas').data
  return useDivergenciasNoPat(fichas, config).map(({ empresaId, beneficio, valores }) => (
    <NotaDoFormulario key={empresaId + beneficio} tom="atencao">
      {empresas.find(({ id }) => id === empresaId)?.nome ?? 'A empresa'} está no PAT, que pede o mesmo valor para todos,
      e os perfis dão {beneficio} diferente:{' '}
      {valores.map(valor => `${valor.nome}, ${valorPorExtenso(valor)} (${emPessoas(valor.pessoas)})`).join('; ')}.
      Confira com o contador.
    </NotaDoFormulario>
  ))
}

export function EditorDePerfis(aba: PropsDaAba) {
  const { ator } = useAuth()
  const { config } = useParametrosDP()
  const edicao = usePerfisEmEdicao(aba, config.perfis)
  const { fichas, carregando, erro } = useFichasAtivas()
  // Takes the draft profiles, so a function moved between profiles shows in the table before
  // saving. Typing a name or a value must not run this computation again; the editor's test checks
  // that.
  const cobertura = useCobertura(edicao.perfis, fichas, config)
  // Counting is enabled just for a user with the dpParametros permission; the !!ator test comes
  // first because atorPode needs an actor.
  const { uso, recontar } = useUsoDosPerfis(!!ator && atorPode(ator, 'dpParametros'))
  // With nothing chosen, a note replaces the table, the warnings and the list, while the add
  // button stays outside the choice so a first profile can be created. The panel is keyed by the
  // chosen id, so switching profiles remounts it and drops local state such as an open group
  // window.
  const { escolhido } = edicao
  return (
    <BlocoDosParametros
      id="perfis-de-beneficio"
      titulo="Perfis de benefício"
      ajuda="O que cada função recebe quando nenhuma convenção decide."
    >
      {escolhido ? (
        <>
          {erro ? (
            <NotaDoFormulario tom="atencao">{erro}</NotaDoFormulario>
          ) : carregando ? (
            <Esqueleto linhas={1} altura="h-96" />
          ) : (
            <TabelaDasFuncoes cobertura={cobertura} edicao={edicao} aoGravar={recontar} />
          )}
          <DivergenciasNoPat fichas={fichas} config={config} />
          <div className="grid items-start gap-5 xl:grid-cols-[16rem_minmax(0,1fr)]">
            <ListaDePerfis edicao={edicao} uso={uso} />
            <DetalheDoPerfil
              key={escolhido.id}
              perfil={escolhido}
              edicao={edicao}
              config={aba.form}
              funcoes={cobertura.linhas}
              aoGravar={recontar}
            />
          </div>
        </>
      ) : (
        <NotaDoFormulario>Nenhum perfil ainda. Use “+ Perfil” para criar o primeiro.</NotaDoFormulario>
      )}
      <BotaoAdicionar onClick={() => edicao.criar({ nome: '', cargos: [] })}>Perfil</BotaoAdicionar>
    </BlocoDosParametros>
  )
}
