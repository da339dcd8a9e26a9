/*
 * Edits or creates a permission group in a dialog of sections. The group's own fields live in a
 * draft compared with the `salvo` snapshot, and are written only by `salvar`, which validates,
 * calls `gravarGrupo` and closes the dialog. Member changes follow another path: each is checked
 * and written at once, without waiting for the save button. Reach is judged against the groups as
 * the draft would leave them, so a refusal shows while the person is still editing.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { useMemo } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { motivoDaRecusa } from '@/data/gravacao/mudancasDaEdicao'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { useAuth } from '@/sessao/contexto'
import { perdeLimites, recusaDeSeLimitar, recusaPorAlcance } from '@/sessao/permissoes/alcance'
import { modulosPadraoDoPapel } from '@/sessao/permissoes/grupos'
import type { Grupo } from '@/sessao/tipos'
import { TelasDoAcesso } from '../modulos/TelasDoAcesso'
import { areasAMostrar, BlocoDeAcoesDaArea } from '../pessoas/BlocoDeAcoesDaArea'
import { MudancaPelaMetade } from '../pessoas/mudarPerfis'
import { confirmarSemLimites } from './confirmarSemLimites'
import { EmpresasQueVe } from './EmpresasQueVe'
import { gravarGrupo } from './gravarGrupo'
import { MembrosDoGrupo } from './MembrosDoGrupo'
import { type Membro, niveisDoGrupo } from './membros'
import { abrirRascunho, grupoParaGravar, nivelQueFica, type RascunhoDeGrupo } from './rascunho'
import { SeletorDePapeisExtras } from './SeletorDePapeisExtras'

interface Props {
  /** Nulo para um grupo novo, que só recebe membros depois de salvo. */
  grupo: Grupo | null
  usuarios: readonly Membro[]
  membros: readonly Membro[]
  aoFechar: () => void
}

/**
 * The members section is added to these only when the group already exists, in step with the
 * conditional section at the end of the form.
 */
const SECOES = [
  { id: 'grupo', titulo: 'O grupo' },
  { id: 'telas', titulo: 'Telas e aplicativos' },
  { id: 'acoes', titulo: 'Ações' },
  { id: 'alcance', titulo: 'Áreas e empresas' },
]

export function EditorDeGrupo({ grupo, usuarios, membros, aoFechar }: Props) {
  const notify = useToast()
  const { data } = useCollection('empresas')
  // Sorts a copy, because sorting in place would reorder the array that `useCollection` handed
  // over.
  const empresas = useMemo(() => [...data].sort((a, b) => compararTexto(a.nome, b.nome)), [data])
  const { form: rascunho, mudar: setRascunho, salvo, alterado, difereDoSalvo } = useRascunho(() => abrirRascunho(grupo))
  const { ator } = useAuth()
  const { data: grupos } = useCollection('grupos')
  // Puts the draft in place of the saved group, so the checks see the result of saving. For a new
  // group no id matches and the list is unchanged.
  const comoFicaria = grupos.map(g => (g.id === grupo?.id ? { ...g, ...grupoParaGravar(rascunho) } : g))
  const { nome, descricao } = salvo
  // Undefined when the person editing is not a member of this group; the check against limiting
  // oneself is then skipped.
  const eu = membros.find(({ id }) => id === ator?.uid)
  // Holds the refusal, or a falsy value when there is none. Name and description are put back to
  // their saved values before comparing, so a change to those two alone never triggers the reach
  // checks: a group can be renamed even where its reach would be refused.
  const semAlcance =
    difereDoSalvo({ ...rascunho, nome, descricao }) &&
    (recusaPorAlcance(ator, membros, comoFicaria, grupos) ||
      (!!eu && recusaDeSeLimitar(ator, eu, eu, comoFicaria, grupos)))
  // The refusal sits under `empresas`, so it blocks saving. The companies section receives
  // `semAlcance` directly and can show it before anyone tries to save.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !rascunho.nome.trim() && 'Dê um nome ao grupo.',
    empresas: semAlcance,
  }))
  const { gravar, gravando: salvando } = useGravacao({
    frase(erro) {
      console.error('[grupos]', erro)
      // The most specific message wins: a known refusal first, then the text of a change that
      // stopped halfway, and only then the generic phrase.
      return motivoDaRecusa(erro) ?? (erro instanceof MudancaPelaMetade ? erro.message : 'Erro ao salvar grupo.')
    },
  })
  // Merges a partial change into the draft it is handed, not the one seen at render, so successive
  // changes to different fields do not undo each other.
  const mudar = (mudanca: Partial<RascunhoDeGrupo>) => setRascunho(atual => ({ ...atual, ...mudanca }))
  // With no module ticked but a level set, the actions section uses that level's default modules;
  // otherwise it uses the ticked ones, even if there are none.
  const { modulos, acoes, papeisExtras, empresasPermitidas } = rascunho
  // The level picker, its hint, the actions, the extra roles, the members and the success message
  // read this value rather than `rascunho.role`, so they agree with one another.
  const role = nivelQueFica(grupo, rascunho, salvo)

  async function salvar() {
    // Stops before any write when a field has an error.
    if (cobrarErros()) return
    const salvou = await gravar(async () => {
      // Passes both draft and snapshot, plus the members the level may reach. `aplicados` picks
      // the message: 3 gives "aplicado a 3 membro(s)", while 0 falls back to "atualizado" or
      // "criado".
      const { aplicados, poupados } = await gravarGrupo(grupo, rascunho, salvo, membros)
      notify(
        aplicados
          ? `Grupo salvo — nível "${role}" aplicado a ${aplicados} membro(s).`
          : grupo
            ? 'Grupo atualizado!'
            : 'Grupo criado!',
      )
      // Shown as a second notice because the group was saved all the same; only these Admins kept
      // their level.
      if (poupados)
        notify(`${poupados} Admin(s) não foram rebaixados automaticamente — ajuste manualmente se quiser.`, 'error')
      return ''
    })
    // Closes only on a truthy result, so otherwise the dialog stays open with the draft.
    if (salvou) aoFechar()
  }

  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      tipo={grupo ? 'Grupo' : undefined}
      titulo={grupo?.nome ?? 'Novo grupo'}
      secoes={grupo ? [...SECOES, { id: 'membros', titulo: 'Membros' }] : SECOES}
      principal={{ rotulo: 'Salvar grupo', gravando: salvando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="grupo" titulo="O grupo">
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto autoFocus={!rascunho.nome} value={rascunho.nome} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          <CampoForm
            label="Nível"
            hint={niveisDoGrupo.find(n => n.valor === role)?.ajuda ?? 'Cada membro fica com o seu papel.'}
          >
            <Selecao
              value={role}
              aoEscolher={role => mudar({ role: role as RascunhoDeGrupo['role'] })}
              vazio="Sem nível"
              opcoes={niveisDoGrupo}
            />
          </CampoForm>
          <CampoForm label="Descrição" className={CAMPO_INTEIRO}>
            <CampoTexto value={rascunho.descricao} aoMudar={descricao => mudar({ descricao })} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="telas"
        titulo="Telas e aplicativos"
        descricao={
          modulos.length ? 'Os membros abrem o que está marcado.' : 'Nada marcado: vale o padrão do papel de cada um.'
        }
      >
        <TelasDoAcesso marcadas={rascunho} mudar={mudar} />
      </SecaoDoFormulario>
      <SecaoDoFormulario id="acoes" titulo="Ações">
        {areasAMostrar(modulos.length || !role ? modulos : modulosPadraoDoPapel(role), acoes).map(area => (
          <BlocoDeAcoesDaArea
            key={area.area}
            area={area}
            acoes={acoes}
            aoMudar={novas => mudar({ acoes: novas })}
            papel={role}
            ehGrupo
          />
        ))}
      </SecaoDoFormulario>
      <SecaoDoFormulario id="alcance" titulo="Áreas e empresas">
        <SeletorDePapeisExtras
          role={role}
          modulos={modulos}
          papeisExtras={papeisExtras}
          aoMudar={novos => mudar({ papeisExtras: novos })}
          sujeito="alguém"
        />
        <EmpresasQueVe
          titulo="Empresas que o grupo vê"
          empresas={empresas}
          escolhidas={empresasPermitidas}
          aoMudar={novas => mudar({ empresasPermitidas: novas })}
          erro={semAlcance}
        />
      </SecaoDoFormulario>
      {grupo && (
        <SecaoDoFormulario id="membros" titulo={`Membros (${membros.length})`}>
          <MembrosDoGrupo
            grupoId={grupo.id}
            nivel={role}
            usuarios={usuarios}
            membros={membros}
            mudar={async (membro, mudanca) => {
              // The checks need the whole member as it would be after the change, while only
              // `mudanca` is sent to be written.
              const depois = { ...membro, ...mudanca }
              // Must run before the confirmation and the write. It uses the saved `grupos`, not
              // `comoFicaria`, because this change takes effect now and the draft may never be
              // saved.
              recusarSe(recusaPorAlcance(ator, [depois], grupos) || recusaDeSeLimitar(ator, membro, depois, grupos))
              // Declining returns false with nothing written, which tells `MembrosDoGrupo` that
              // the change did not happen.
              if (perdeLimites(membro, depois, grupos) && !(await confirmarSemLimites(membro))) return false
              await gravarEdicao('usuarios', membro.id, membro, mudanca)
              return true
            }}
          />
        </SecaoDoFormulario>
      )}
    </FormularioEmJanela>
  )
}
