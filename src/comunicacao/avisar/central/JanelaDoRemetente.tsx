/*
 * Holds the draft of an e-mail account and connects it, switching to a confirmation window once
 * that succeeds. The empty form and the data handed in make the first draft; each field writes
 * back into it, and the errors are worked out from its current values. On "Conectar" the errors
 * are checked first, then the whole draft goes to conectarRemetente, and the success state is set
 * after that promise resolves. The same window serves a new sender, a stored one and the main
 * account, told apart by the id.
 */
import { useState } from 'react'
import { areasDeComunicacao } from '@/data/salas/aviso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { type IdDoProvedor, PROVEDORES } from '../provedores'
import { remetentePrincipal } from '../tipos'
import { conectarRemetente, errosDoRemetente, type FormularioDoRemetente } from './conectarRemetente'

/**
 * Object.fromEntries widens the keys to string, so the cast restores the provider ids that the
 * select hands back in aoEscolher.
 */
const NOMES_DOS_PROVEDORES = Object.fromEntries(
  Object.entries(PROVEDORES).map(([id, { nome }]) => [id, nome]),
) as Record<IdDoProvedor, string>

/**
 * Every field has a starting value, so the inputs are controlled from the first render and trim()
 * in the checks has a string to work on.
 */
const VAZIO: FormularioDoRemetente = {
  provedor: 'google',
  nome: '',
  email: '',
  senha: '',
  usuario: '',
  responderPara: '',
  servidor: '',
  porta: '',
  areas: [],
}

/**
 * An empty id means a new sender, remetentePrincipal the main account, and any other id a stored
 * sender.
 */
export interface RemetenteAConectar {
  /** Vazio num novo. */
  id: string
  /**
   * Values to start the draft with. Its provedor is also what the current choice is compared with
   * to know whether stored settings still apply.
   */
  dados?: Partial<FormularioDoRemetente>
}

/** Escolhe-se o provedor, dizem-se a conta e a senha, e o servidor só a guarda depois de entrar nela. */
export function JanelaDoRemetente({ remetente, aoFechar }: { remetente: RemetenteAConectar; aoFechar: () => void }) {
  // The order of the spreads matters: what is handed in wins over the empty defaults, and a
  // missing field keeps its default.
  const { form, mudar, alterado, recomecar } = useRascunho<FormularioDoRemetente>(() => ({
    ...VAZIO,
    ...remetente.dados,
  }))
  const [conectado, setConectado] = useState(false)
  const { gravar, gravando } = useGravacao()
  const ehPrincipal = remetente.id === remetentePrincipal
  // True while a stored sender keeps the provider it was opened with. Opened as "google" and
  // switched to "outro", it turns false: the placeholders stop promising stored values and a
  // server becomes required if the provider has none of its own. The main account is left out,
  // because its blanks are filled from the provider's defaults.
  const guardado = !!remetente.id && !ehPrincipal && form.provedor === remetente.dados?.provedor
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoRemetente(form, guardado))
  const provedor = PROVEDORES[form.provedor]
  // Builds the value and change handler for the text fields. The provider and the areas are
  // excluded since they aren't free text.
  const campo = (nome: Exclude<keyof FormularioDoRemetente, 'areas' | 'provedor'>) => ({
    value: form[nome],
    // Works from the latest draft, not the one of this render, so changes made close together
    // don't overwrite each other.
    aoMudar: (texto: string) => mudar(atual => ({ ...atual, [nome]: texto })),
  })

  function conectar() {
    // Nothing is sent while a required field is missing.
    if (cobrarErros()) return
    return gravar(async () => {
      // A refused password rejects here, so the two steps below are skipped and the form stays
      // open with what was typed.
      await conectarRemetente(remetente.id, form)
      // Drops the password from the draft once it has served. The address must stay, because the
      // confirmation window reads it.
      recomecar({ ...form, senha: '' })
      setConectado(true)
      return 'Conectado — o servidor de e-mail aceitou a senha.'
    }, 'conectar')
  }
  // This return has to come after all the hooks, which React needs to run in the same order on
  // each render.
  if (conectado)
    return (
      <Janela
        open
        aoFechar={aoFechar}
        title="Conta conectada"
        footer={<BotaoCancelar variante="primario">Concluir</BotaoCancelar>}
      >
        <Aviso gravidade="certo">
          {`O servidor de e-mail aceitou a senha. Os avisos já podem sair por ${form.email.trim()}: para ver um deles chegar, use "Testar" na lista.`}
        </Aviso>
      </Janela>
    )

  // The fieldset is disabled while saving because the draft restarts from the values sent, and
  // later typing would be lost. Areas are offered just for a new sender. "Avançado" is forced open
  // when the server must be typed, so that its error isn't hidden; otherwise open is left
  // undefined and the person folds it at will.
  return (
    <Janela
      open
      alterada={alterado}
      aoFechar={aoFechar}
      title={ehPrincipal ? 'Conectar a conta principal' : remetente.id ? 'Trocar a senha' : 'Novo remetente'}
      principal={{ rotulo: 'Conectar', fazendo: 'Conectando…', gravando, aoClicar: conectar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <CampoForm label="Onde está o e-mail">
          <Selecao
            value={form.provedor}
            ordenar={false}
            opcoes={NOMES_DOS_PROVEDORES}
            aoEscolher={id => mudar(atual => ({ ...atual, provedor: id }))}
          />
        </CampoForm>
        <NotaDoFormulario>{provedor.ajuda}</NotaDoFormulario>
        <GradeDoFormulario>
          <CampoForm label="Endereço" error={erros.email} required>
            <CampoTexto type="email" autoComplete="off" {...campo('email')} />
          </CampoForm>
          <CampoForm label="Senha" error={erros.senha} required>
            <CampoTexto type="password" autoComplete="new-password" {...campo('senha')} />
          </CampoForm>
          <CampoForm label="Nome de quem envia" hint="É o que se lê na caixa de entrada.">
            <CampoTexto {...campo('nome')} />
          </CampoForm>
          <CampoForm label="Responder para" hint="Vazio, as respostas voltam para o próprio endereço.">
            <CampoTexto type="email" {...campo('responderPara')} />
          </CampoForm>
        </GradeDoFormulario>
        {!ehPrincipal && !remetente.id && (
          <GrupoForm label="Áreas que passam a sair por ele">
            <div className="grid gap-x-4 sm:grid-cols-2">
              {areasDeComunicacao.map(({ id, nome }) => (
                <LinhaDeMarcar
                  key={id}
                  checked={form.areas.includes(id)}
                  aoMudar={marcada =>
                    mudar(atual => ({
                      ...atual,
                      areas: marcada ? [...atual.areas, id] : atual.areas.filter(area => area !== id),
                    }))
                  }
                >
                  {nome}
                </LinhaDeMarcar>
              ))}
            </div>
          </GrupoForm>
        )}
        <details open={(!provedor.servidor && !guardado) || undefined}>
          <summary className="alvo cursor-pointer text-sm font-medium text-marca-700">Avançado</summary>
          <GradeDoFormulario className="mt-2">
            <CampoForm label="Servidor de saída" error={erros.servidor}>
              <CampoTexto
                placeholder={guardado ? 'O que já está guardado' : provedor.servidor || 'smtp.suaempresa.com.br'}
                {...campo('servidor')}
              />
            </CampoForm>
            <CampoForm label="Porta">
              <CampoTexto
                inputMode="numeric"
                placeholder={guardado ? 'A que já está guardada' : String(provedor.porta)}
                {...campo('porta')}
              />
            </CampoForm>
            <CampoForm label="Usuário" hint={guardado ? 'Vazio, continua o mesmo.' : 'Vazio, é o próprio endereço.'}>
              <CampoTexto autoComplete="off" {...campo('usuario')} />
            </CampoForm>
          </GradeDoFormulario>
        </details>
      </fieldset>
    </Janela>
  )
}
