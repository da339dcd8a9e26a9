/*
 * Creates or edits a service provider's record in a sectioned form. The record becomes a draft
 * that each field updates through campo, while permissions and the event settings decide which
 * sections, extra fields and payment inputs are available. Saving goes through salvar, which
 * checks the errors, asks about a newly granted power to authorize, writes the record, logs the
 * changes and then tells the caller whether to move on to the face photo. When the user may not
 * change the PIX data, those inputs are disabled and their fields are also left out of what is
 * written.
 */
import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { addItem } from '@/data/gravacao/itens'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { mudaRostos } from '@/ponto/rosto/regraDosRostos'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { trocaPix } from '@/sessao/permissoes/direitos'
import { CamposExtrasForm } from '../ajustes/CamposExtrasForm'
import { camposExtrasPara } from '../ajustes/cadastroExigido'
import { VIGILANTE } from '../noite/textosDosLinks'
import { useEventosConfig } from '../noite/useEventosConfig'
import { BlocoDoRostoNaFicha } from './BlocoDoRostoNaFicha'
import {
  chaveDoFormulario,
  errosDoPrestador,
  type FormularioDoPrestador,
  formularioDoPrestador,
  mudancasDoPrestador,
  prestadorParaGravar,
} from './formularioDoPrestador'
import { AVISO_DE_QUEM_TROCA_PIX, mesmoCpf, pixTravado, ROTULOS_DO_PIX, semCamposDoPix } from './pixDoPrestador'
import { registrarHistoricoDoPrestador } from './registrarHistorico'
import { perguntarPoderDeLiberar } from './useAlternarAutorizador'

/**
 * These ids must match the ones given to the SecaoDoFormulario blocks below. The 'rosto' entry is
 * filtered out of the index under the same condition that hides its block, so the index does not
 * point to an absent section.
 */
const SECOES = [
  { id: 'pessoa', titulo: 'Quem é' },
  { id: 'rosto', titulo: 'Rosto' },
  { id: 'trabalho', titulo: 'Trabalho' },
  { id: 'pix', titulo: 'Pagamento' },
  { id: 'outros', titulo: 'Outros dados' },
]

/**
 * Besides the record itself, the caller supplies the full list for validation and two exits: one
 * after a successful save, one for closing.
 */
interface Props {
  /** Nulo num cadastro novo. */
  prestador: Prestador | null
  /**
   * Passed to errosDoPrestador together with the record being edited, so the form can be checked
   * against the other records.
   */
  todos: readonly Prestador[]
  /** Com um id, segue para a foto do rosto. */
  aoSalvar: (rosto: { id: string; nome: string } | null) => void
  aoFechar: () => void
}

/**
 * A null prestador switches the whole component to creation: the title changes, the face section
 * disappears and salvar adds an item instead of editing one.
 */
export function JanelaDoPrestador({ prestador, todos, aoSalvar, aoFechar }: Props) {
  const { ator } = useAuth()
  const { cfg, funcoes } = useEventosConfig()
  // salvo keeps the values the draft started from, and salvar uses them later as the "before" side
  // of the edit. alterado tells the window that there are unsaved changes.
  const { form, mudar, salvo, alterado } = useRascunho(() => formularioDoPrestador(prestador))
  // Without a signed-in actor the second argument is false, so the right to change the PIX data is
  // never assumed.
  const travado = pixTravado(prestador, !!ator && trocaPix(ator))
  // The callback reads the current form, including whether the PIX fields are locked. The errors
  // are shown beside their fields, and cobrarErros is what makes salvar stop on them.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoPrestador(form, cfg, todos, prestador, travado))
  const { gravar, gravando } = useGravacao()
  // Merges into the latest draft through an updater function. Two changes made in the same render
  // cycle therefore both survive, which spreading the form variable captured by the render would
  // not ensure.
  const campo = (mudanca: Partial<FormularioDoPrestador>) => mudar(antes => ({ ...antes, ...mudanca }))
  // A locked form shows the key as stored; an editable one shows what chaveDoFormulario works out
  // from the draft and the record. Only the read-only input of the 'cpf' type uses this value, as
  // the other types edit form.pixChave directly.
  const chave = travado ? form.pixChave : chaveDoFormulario(form, prestador)
  // Computed from the functions ticked in the draft, so the extra fields can change as soon as a
  // function is ticked, before anything is saved.
  const extras = camposExtrasPara(cfg, form.funcoes)
  // Seeing the face section depends on the right to read the whole biometrics collection, not only
  // on the right to edit this record.
  const veRosto = !!ator && leColecaoInteira('biometria_eventos', ator)
  // Makes the CNV fields visible and required. They also remain visible when a number or validity
  // date is already filled in, so unticking the guard function does not hide existing data, though
  // the fields stop being marked as required.
  const vigilante = form.funcoes.includes(VIGILANTE)

  // comRosto does not change what is written. It only selects the success phrase and makes
  // aoSalvar receive the person to photograph.
  async function salvar(comRosto = false) {
    // Validation comes before any question or write, so an invalid form ends here with its errors
    // showing and the draft untouched.
    if (cobrarErros() || !ator) return
    // The question appears only when the power is being granted: a record that already has it is
    // saved without asking, and so is one that loses it. Answering no returns before gravar,
    // leaving the window open with the draft intact.
    if (form.autorizaTrocas && !prestador?.podeAutorizarSubstituicao)
      if (!(await perguntarPoderDeLiberar(form.nome, ator.nome))) return
    // A single author object with a single time serves both conversions below. Taking the time
    // twice could make the before and after versions differ in a field nobody edited.
    const autor = { nome: ator.nome, agora: agoraEmISO() }
    const completo = prestadorParaGravar(form, prestador, cfg, autor)
    // Disabling inputs only affects the screen, so the PIX fields are also removed from the data.
    // An edit by someone without the right then carries no PIX value at all.
    const agora = travado ? semCamposDoPix(completo) : completo
    // Stays empty for a new record until addItem returns the id inside the callback. It is
    // declared out here because the call to aoSalvar after gravar needs it too.
    let id = prestador?.id ?? ''
    const nome = primeiroNome(form.nome)
    const feito = await gravar(async () => {
      if (prestador) {
        // The starting draft goes through the same conversion as the current one, so gravarEdicao
        // compares two values of the same shape. Any normalisation done by prestadorParaGravar
        // applies to both sides and does not look like an edit. For the same reason, PIX fields
        // are removed from both when locked.
        const antes = prestadorParaGravar(salvo, prestador, cfg, autor)
        await gravarEdicao('prestadores', prestador.id, travado ? semCamposDoPix(antes) : antes, agora)
      } else id = await addItem('prestadores', agora)
      // For an edit, the history compares the record received by the window with what was written.
      // A new record has no earlier state, so it gets one fixed entry for its creation.
      const mudancas = prestador
        ? mudancasDoPrestador(prestador, agora)
        : [{ campo: 'Cadastro', de: '—', para: 'criado pela central' }]
      // Runs after the write because a new record has no id before it. It is deliberately not
      // awaited, so the success phrase does not wait for the history entry.
      void registrarHistoricoDoPrestador({
        prestadorId: id,
        nome: agora.nome ?? '',
        mudancas,
        por: ator.nome || 'central',
        porUid: ator.uid,
      })
      if (comRosto) return `${nome} salvo — agora o rosto.`
      return prestador ? 'Prestador atualizado.' : 'Prestador cadastrado — falta o rosto para o check-in.'
    }, 'salvar o prestador')
    // A falsy result keeps the window in place, because aoSalvar is not called. The id is handed
    // over only when the photo was requested, with the full trimmed name rather than the first
    // name used in the messages.
    if (feito) aoSalvar(comRosto && id ? { id, nome: form.nome.trim() } : null)
  }

  // The function checkboxes come from the union of the configured functions and those on the
  // draft. With A and B configured and B and C on the record, A, B and C are shown once each, so a
  // function that has left the settings can still be seen and unticked.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado}
      titulo={prestador?.nome || 'Novo prestador'}
      secoes={SECOES.filter(({ id }) => id !== 'rosto' || (prestador && veRosto))}
      rodape={
        !!ator &&
        // O rosto também se anota na ficha, já guardada.
        atorPode(ator, 'editar') &&
        mudaRostos('biometria_eventos', ator) && (
          <Botao variante="secundario" disabled={gravando} onClick={() => void salvar(true)}>
            Salvar e tirar a foto
          </Botao>
        )
      }
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <SecaoDoFormulario id="pessoa" titulo="Quem é">
        <GradeDoFormulario>
          <CampoForm label="Nome completo" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={160} value={form.nome} aoMudar={nome => campo({ nome })} />
          </CampoForm>
          <CampoForm label="CPF" error={erros.cpf}>
            <CampoTexto inputMode="numeric" value={form.cpf} aoMudar={cpf => campo({ cpf: formatarCpf(cpf) })} />
          </CampoForm>
          <CampoForm label="Telefone">
            <CampoTexto
              type="tel"
              value={form.telefone}
              aoMudar={telefone => campo({ telefone: mascaraDeTelefone(telefone) })}
            />
          </CampoForm>
          <CampoForm label="E-mail">
            <CampoTexto type="email" maxLength={160} value={form.email} aoMudar={email => campo({ email })} />
          </CampoForm>
          <CampoForm label="Nascimento">
            <CampoData nascimento value={form.dataNascimento} aoMudar={dataNascimento => campo({ dataNascimento })} />
          </CampoForm>
          <CampoForm label="Endereço" className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={240} value={form.endereco} aoMudar={endereco => campo({ endereco })} />
          </CampoForm>
        </GradeDoFormulario>
        {erros.exigidos && <AvisoEmLinha>{erros.exigidos}</AvisoEmLinha>}
      </SecaoDoFormulario>
      {prestador && veRosto && (
        <SecaoDoFormulario id="rosto" titulo="Rosto">
          <BlocoDoRostoNaFicha prestador={prestador} />
        </SecaoDoFormulario>
      )}
      <SecaoDoFormulario id="trabalho" titulo="Trabalho">
        <GrupoForm label="Funções" error={erros.funcoes}>
          <div className="flex flex-wrap gap-x-5">
            {[...new Set([...funcoes, ...form.funcoes])].map(funcao => (
              <LinhaDeMarcar
                key={funcao}
                checked={form.funcoes.includes(funcao)}
                aoMudar={faz =>
                  campo({ funcoes: faz ? [...form.funcoes, funcao] : form.funcoes.filter(f => f !== funcao) })
                }
              >
                {funcao}
              </LinhaDeMarcar>
            ))}
          </div>
        </GrupoForm>
        <GradeDoFormulario>
          <CampoForm label="Diária padrão" hint="Vale quando a vaga do evento não diz a dela.">
            <CampoDinheiro valueCents={form.diariaCentavos} aoMudar={diariaCentavos => campo({ diariaCentavos })} />
          </CampoForm>
          <CampoForm label="Situação">
            <Selecao
              value={form.status}
              opcoes={['Ativo', 'Inativo', 'Bloqueado']}
              aoEscolher={status => campo({ status })}
            />
          </CampoForm>
          {form.status === 'Bloqueado' && (
            <CampoForm
              label="Motivo do bloqueio"
              hint="Fica na ficha, para quem for desbloquear."
              className={CAMPO_INTEIRO}
            >
              <CampoTexto
                maxLength={240}
                value={form.motivoBloqueio}
                aoMudar={motivoBloqueio => campo({ motivoBloqueio })}
              />
            </CampoForm>
          )}
          {(vigilante || form.cnvNumero || form.cnvValidade) && (
            <>
              <CampoForm label="Número da CNV" required={vigilante} error={erros.cnv}>
                <CampoTexto maxLength={40} value={form.cnvNumero} aoMudar={cnvNumero => campo({ cnvNumero })} />
              </CampoForm>
              <CampoForm label="Validade da CNV" required={vigilante}>
                <CampoData value={form.cnvValidade} aoMudar={cnvValidade => campo({ cnvValidade })} />
              </CampoForm>
              <CampoForm label="Vencimento da reciclagem" required={vigilante} error={erros.reciclagem}>
                <CampoData
                  value={form.reciclagemValidade}
                  aoMudar={reciclagemValidade => campo({ reciclagemValidade })}
                />
              </CampoForm>
            </>
          )}
        </GradeDoFormulario>
        <LinhaDeMarcar
          checked={form.autorizaTrocas}
          aoMudar={autorizaTrocas => campo({ autorizaTrocas })}
          detalhe="Com o próprio rosto, deixa entrar alguém de fora da escala."
        >
          Autoriza substituições na porta
        </LinhaDeMarcar>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="pix" titulo="Pagamento" descricao={travado && AVISO_DE_QUEM_TROCA_PIX}>
        <fieldset disabled={travado} className="min-w-0">
          <GradeDoFormulario>
            <CampoForm label="Tipo da chave PIX">
              <Selecao
                value={form.pixTipo}
                disabled={travado}
                opcoes={ROTULOS_DO_PIX}
                aoEscolher={pixTipo => campo({ pixTipo })}
              />
            </CampoForm>
            {form.pixTipo === 'cpf' ? (
              <CampoForm
                label="Chave PIX"
                hint={
                  mesmoCpf(chave, form.cpf)
                    ? 'A chave é o próprio CPF.'
                    : !travado && (
                        <Botao variante="escritorio" onClick={() => campo({ pixChave: form.cpf })}>
                          Usar o CPF desta ficha
                        </Botao>
                      )
                }
              >
                <CampoTexto readOnly value={chave} />
              </CampoForm>
            ) : (
              <CampoForm label="Chave PIX">
                <CampoTexto maxLength={100} value={form.pixChave} aoMudar={pixChave => campo({ pixChave })} />
              </CampoForm>
            )}
            <CampoForm label="Titular da chave" hint="Só quando não é a própria pessoa.">
              <CampoTexto maxLength={160} value={form.pixTitular} aoMudar={pixTitular => campo({ pixTitular })} />
            </CampoForm>
          </GradeDoFormulario>
        </fieldset>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="outros" titulo="Outros dados">
        {erros.extras && <AvisoEmLinha>{erros.extras}</AvisoEmLinha>}
        <GradeDoFormulario>
          <CamposExtrasForm
            campos={extras}
            extras={form.extras}
            setExtras={mudarExtras => mudar(antes => ({ ...antes, extras: { ...mudarExtras(antes.extras) } }))}
          />
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto
              rows={3}
              maxLength={2000}
              value={form.observacoes}
              aoMudar={observacoes => campo({ observacoes })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
