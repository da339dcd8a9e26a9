/*
 * Edits who may start a round by hand and which notices it sends. It holds no draft of its own:
 * values come from form and each change goes back through mudar. The daily summary and the alarm
 * exist only for a base point, and the alarm's minutes and recipients show only once it is turned
 * on. Two lists of people are read, one to offer as supervisors and one to name those already
 * chosen.
 */
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import { usePessoasDaEquipe } from '@/frota/cadastrar/usePessoasDaEquipe'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { FormularioDaRonda } from './formularioDaRonda'

interface Props {
  form: FormularioDaRonda
  ehBase: boolean
  /**
   * Takes only the fields that changed; the owner of the form must merge them and keep the others.
   */
  mudar: (mudanca: Partial<FormularioDaRonda>) => void
}

export function InicioEAvisos({ form, ehBase, mudar }: Props) {
  const logins = usePessoasDaEquipe()
  // The whole reading is kept, not just its data, because the supervisor selector waits on its
  // state. Without that wait, chosen people would show as "Alguém" while the list was still
  // loading.
  const usuarios = useCollection('usuarios')
  // The form stores supervisors only as uids, so the name is looked up at each render. A
  // supervisor who can no longer log in stays visible and is marked, as in "Ana (já não entra no
  // sistema)", so that the user can see and remove them. A missing or blank name becomes "Alguém".
  function nomeDoEscolhido(uid: string): string {
    const usuario = usuarios.data.find(({ id }) => id === uid)
    const nome = usuario?.nome || 'Alguém'
    return usuarioAtivo(usuario) ? nome : `${nome} (já não entra no sistema)`
  }
  // Hiding a block doesn't clear its fields. Turning the alarm off and on again, for example,
  // brings back the same minutes and supervisors, since only alertaAtivo changed.
  return (
    <>
      <CampoForm label="Quem começa à mão">
        <Selecao
          value={form.inicioManual}
          opcoes={{ todos: 'Qualquer vigilante do posto', designado: 'Só o vigilante responsável' }}
          aoEscolher={inicioManual => mudar({ inicioManual })}
        />
      </CampoForm>
      <div>
        <LinhaDeMarcar checked={form.aoIniciar} aoMudar={aoIniciar => mudar({ aoIniciar })}>
          Avisar a operação quando começar
        </LinhaDeMarcar>
        <LinhaDeMarcar checked={form.aoConcluir} aoMudar={aoConcluir => mudar({ aoConcluir })}>
          Avisar a operação quando terminar
        </LinhaDeMarcar>
        {ehBase && (
          <>
            <LinhaDeMarcar
              checked={form.resumoDiarioCliente}
              aoMudar={resumoDiarioCliente => mudar({ resumoDiarioCliente })}
            >
              Mandar ao cliente o resumo de cada noite
            </LinhaDeMarcar>
            <LinhaDeMarcar checked={form.alertaAtivo} aoMudar={alertaAtivo => mudar({ alertaAtivo })}>
              Dar alarme quando o ponto ficar sem ninguém
            </LinhaDeMarcar>
          </>
        )}
      </div>
      {ehBase && form.alertaAtivo && (
        <>
          <GradeDoFormulario>
            <CampoForm label="Dar alarme depois de (min)">
              <CampoTexto
                inputMode="numeric"
                value={form.alertaToleranciaMin}
                aoMudar={alertaToleranciaMin => mudar({ alertaToleranciaMin })}
              />
            </CampoForm>
            <CampoForm label="Repetir a cada (min)" hint="No mínimo 5.">
              <CampoTexto
                inputMode="numeric"
                value={form.alertaRepetirMin}
                aoMudar={alertaRepetirMin => mudar({ alertaRepetirMin })}
              />
            </CampoForm>
            <CampoForm label="Silêncio depois de justificar (min)">
              <CampoTexto
                inputMode="numeric"
                value={form.silencioMin}
                aoMudar={silencioMin => mudar({ silencioMin })}
              />
            </CampoForm>
          </GradeDoFormulario>
          <LinhaDeMarcar checked={form.avisarVigilante} aoMudar={avisarVigilante => mudar({ avisarVigilante })}>
            Avisar também o vigilante
          </LinhaDeMarcar>
          <GrupoForm label="Supervisores avisados">
            <AguardarLeitura leitura={estadoDasLeituras(usuarios)} oQue="quem entra no sistema">
              <SeletorDePessoas
                pessoas={logins}
                escolhidas={form.supervisores.map(uid => ({ uid, nome: nomeDoEscolhido(uid) }))}
                vazio="Ninguém escolhido."
                aoMudar={escolhidos => mudar({ supervisores: escolhidos.map(({ uid }) => uid) })}
              />
            </AguardarLeitura>
          </GrupoForm>
        </>
      )}
    </>
  )
}
