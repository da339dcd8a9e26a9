/*
 * Builds the edit panel for one benefit profile: its name and job functions, its values, rules and
 * other benefits, and the buttons that archive, copy, remove or hand it out. The panel holds no
 * copy of the profile. A field reports a partial change to mudar, which merges it into the profile
 * and sends the whole result to edicao.trocar. Handing the profile to people works from the saved
 * version found in edicao.salvos, not from the draft on screen, so a profile must be saved before
 * it can be given.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import { normalizarNomeDeCargo } from '@/cadastro/cargos/nomeDeCargo'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { compararTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { NumeroDoParametro } from '@/folha/parametros/tela/campos'
import { useAuth } from '@/sessao/contexto'
import type { PerfilBeneficio } from '../../tipos'
import { type LinhaDaFuncao, SEM_FUNCAO } from '../cobertura'
import { podeDarPerfil } from '../darPerfil'
import { emPessoas } from '../grupo'
import { nomeDoPerfil, perfilArquivado } from '../perfis'
import { comMudanca, diasDoPerfil, type MudancaDoPerfil } from '../valoresDoPerfil'
import { AplicarPerfilAoGrupo } from './AplicarPerfilAoGrupo'
import { BotaoDeDar } from './BotaoDeDar'
import type { PropsDoPerfil } from './campos'
import { OutrosDoPerfil } from './OutrosDoPerfil'
import { RegrasDoVale } from './RegrasDoVale'
import type { PerfisEmEdicao } from './usePerfisEmEdicao'
import { ValoresDoPerfil } from './ValoresDoPerfil'
import { VersoesDoPerfil } from './VersoesDoPerfil'

/**
 * Removing a function filters by exact text, so identical repeats in cargos go away together. The
 * select is held at an empty value, which brings it back to its placeholder after a choice, and
 * valor && ignores the placeholder itself. A function that another profile already has can still
 * be picked; it is just labelled as such, and nothing here takes it out of that other profile.
 */
function FuncoesDoPerfil({ perfil: { cargos = [] }, mudar, outras }: PropsDoPerfil & { outras: LinhaDaFuncao[] }) {
  return (
    <div className="flex flex-wrap items-center gap-2">
      {cargos.map(cargo => (
        <Botao
          key={cargo}
          variante="escritorio"
          aria-label={`Tirar a função ${cargo}`}
          onClick={() => mudar({ cargos: cargos.filter(outro => outro !== cargo) })}
        >
          {cargo} <X aria-hidden size={12} />
        </Botao>
      ))}
      <div className="w-56">
        <Selecao
          aria-label="Incluir uma função"
          value=""
          aoEscolher={valor => valor && mudar({ cargos: [...cargos, valor] })}
          vazio="Incluir uma função…"
          opcoes={outras
            .toSorted((a, b) => compararTexto(a.funcao, b.funcao))
            .map(({ funcao, perfil }) => ({
              id: funcao,
              nome: perfil ? `${funcao} (já em outro perfil)` : funcao,
            }))}
        />
      </div>
    </div>
  )
}

interface Props {
  perfil: PerfilBeneficio
  /**
   * Source of the saved versions and of the operations that change the draft list; the panel calls
   * it instead of saving by itself.
   */
  edicao: PerfisEmEdicao
  /**
   * EditorDePerfis passes aba.form here, the parameters being edited, and not the config it reads
   * from useParametrosDP.
   */
  config: ParametrosDoDp
  /**
   * Holds the SEM_FUNCAO row too, which has to be filtered out before the rows are offered as
   * functions to include.
   */
  funcoes: readonly LinhaDaFuncao[]
  aoGravar: () => void
}

export function DetalheDoPerfil({ perfil, edicao, config, funcoes, aoGravar }: Props) {
  const { ator } = useAuth()
  const [dandoAoGrupo, setDandoAoGrupo] = useState(false)
  // Undefined for a profile that was not saved yet. That disables the group button, gives it its
  // explanatory title, and keeps AplicarPerfilAoGrupo from rendering even if dandoAoGrupo is true.
  const salvo = edicao.salvos.get(perfil.id)
  // The archive button writes !arquivado || null, so archiving stores true and unarchiving stores
  // null rather than false.
  const arquivado = perfilArquivado(perfil)
  // Merges into the perfil of the current render. Fields that must change together belong in a
  // single mudanca, because two calls from the same render would both start from the same old
  // profile.
  const mudar = (mudanca: MudancaDoPerfil) => edicao.trocar(comMudanca(perfil, mudanca))
  // Functions are matched by normalised name, the form compared with chave in the rows. A profile
  // without cargos gives an empty set, since new Set(undefined) has no members.
  const chaves = new Set(perfil.cargos?.map(normalizarNomeDeCargo))
  // An archived profile claims no rows, so nobody is counted as waiting for it. Its chaves still
  // apply to the list of functions to include, which therefore does not offer the ones it already
  // has.
  const suasFuncoes = funcoes.filter(({ chave }) => !arquivado && chaves.has(chave))
  // Joins the people without a profile across the rows: two functions with 3 and 2 such people
  // give 5 records, the number shown in the sentence and the list handed to BotaoDeDar.
  const fichasSemPerfil = suasFuncoes.flatMap(linha => linha.semPerfil)
  return (
    <section aria-label={`Perfil ${nomeDoPerfil(perfil)}`} className="flex min-w-0 flex-col gap-4">
      <div className="flex flex-wrap items-end gap-2">
        <CampoForm label="Nome do perfil" className="flex-1 basis-56">
          <CampoTexto value={perfil.nome ?? ''} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        <Botao variante="secundario" onClick={() => mudar({ arquivado: !arquivado || null })}>
          {arquivado ? 'Desarquivar' : 'Arquivar'}
        </Botao>
        <Botao variante="secundario" onClick={() => edicao.duplicar(perfil)}>
          Duplicar
        </Botao>
        <BotaoRemover rotulo="Remover o perfil" onClick={() => edicao.remover(perfil)} />
      </div>
      <FuncoesDoPerfil
        perfil={perfil}
        mudar={mudar}
        outras={funcoes.filter(({ chave }) => chave !== SEM_FUNCAO && !chaves.has(chave))}
      />
      <div className="flex flex-wrap items-center gap-2 text-sm text-slate-700">
        <Botao
          variante="escritorio"
          title={salvo ? undefined : 'Salve o perfil antes de dá-lo'}
          disabled={!salvo || arquivado || !podeDarPerfil(ator)}
          onClick={() => setDandoAoGrupo(true)}
        >
          Dar a um grupo…
        </Botao>
        {fichasSemPerfil.length > 0 && <span>{emPessoas(fichasSemPerfil.length)} destas funções sem perfil:</span>}
        <BotaoDeDar fichas={fichasSemPerfil} salvo={salvo} aoGravar={aoGravar} />
      </div>
      <VersoesDoPerfil perfil={perfil} salvo={salvo} trocar={edicao.trocar} />
      <ValoresDoPerfil perfil={perfil} mudar={mudar} config={config} />
      <div className="max-w-64">
        <NumeroDoParametro
          rotulo="Dias por mês"
          dica="Para quem não tem escala, e para estimar."
          de={0}
          ate={31}
          valor={diasDoPerfil(perfil)}
          aoMudar={diasMes => mudar({ diasMes })}
        />
      </div>
      {/* Os campos de horas guardam o texto digitado: outra versão recomeça deles. */}
      <RegrasDoVale key={perfil.vigenteDe} perfil={perfil} mudar={mudar} />
      <OutrosDoPerfil perfil={perfil} mudar={mudar} />
      {dandoAoGrupo && salvo && (
        <AplicarPerfilAoGrupo perfil={salvo} aoGravar={aoGravar} aoFechar={() => setDandoAoGrupo(false)} />
      )}
    </section>
  )
}
