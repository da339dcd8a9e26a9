/*
 * Edits who takes part in a template: the signing order, the roles and how each one signs. The
 * roles belong to the editor's draft, and each change to them passes through one function that
 * renumbers them and discards the fields of roles that are gone. Company roles ask for a
 * department, while the others ask who fills them in, what they do and how the link is sent.
 * Removing the last company role from a contract needs confirmation.
 */
import { ArrowDown, ArrowUp } from 'lucide-react'
import { alternar } from '@/data/empresa/alternar'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useSetoresDeAssinatura } from '../ajustes/useConfigAssinaturas'
import { CANAIS_DO_CODIGO, maximoDeSignatarios, ROTULOS_DOS_CANAIS, ROTULOS_DOS_PAPEIS } from '../envelope/constantes'
import { FATORES_DE_CONFIRMACAO } from '../envelope/provas'
import { contaComoSignatario } from '../envelope/situacao'
import { BotaoAssinaturaDaEmpresa } from '../enviar/AssinaturaDaEmpresa'
import { confirmarContratoSemEmpresa } from '../pecas/contratoSemEmpresa'
import type { AssinaturasConfig, PapelDoModelo, PapelDoSignatario } from '../tipos'
import type { PartesDoEditor } from './EditorDoModelo'
import { novoIdDePapel, novoPapelDaEmpresa, papelPadrao, ROTULOS_DA_ORIGEM } from './modelo'

const ORDENS = { paralela: 'Todos ao mesmo tempo', sequencial: 'Um depois do outro' }

/**
 * The company origin is left out of the choices, so an existing role cannot be turned into a
 * company one here; that kind is added by its own button and has a different form.
 */
const { empresa: _, ...ORIGENS } = ROTULOS_DA_ORIGEM
/**
 * Fixes which channels can carry the link and in what order they appear; the names come from the
 * shared labels.
 */
const LINKS = (['whatsapp', 'email', 'link'] as const).map(id => ({ id, nome: ROTULOS_DOS_CANAIS[id] }))
/** Um anexo, quem envia é que diz qual: não cabe num modelo. */
const PROVAS = FATORES_DE_CONFIRMACAO.filter(({ chave }) => chave !== 'anexo')

/**
 * `mudar` changes just this role; the parent merges the change and puts the role back into the
 * list.
 */
interface PropsDoPapel {
  papel: PapelDoModelo
  mudar: (mudanca: Partial<PapelDoModelo>) => void
  erroDoSetor?: string | false | null
}

/**
 * An empty choice is stored as null rather than as an empty string, so “no department” has a
 * single form in the saved data.
 */
function SetorDoPapel({ papel, mudar, erroDoSetor }: PropsDoPapel) {
  const { setores } = useSetoresDeAssinatura()
  return (
    <CampoForm
      label="Setor que assina"
      required
      error={erroDoSetor}
      hint="Quem envia escolhe o responsável entre os do setor."
    >
      <SelecaoComBusca
        value={papel.setorId ?? ''}
        vazio="— escolha o setor —"
        opcoes={setores}
        aoEscolher={setorId => mudar({ setorId: setorId || null })}
      />
    </CampoForm>
  )
}

/**
 * Each tick replaces the whole list of channels or proofs, adding or removing the one touched and
 * leaving the draft's current array to `alternar`.
 */
function ComoAssina({ papel, mudar }: PropsDoPapel) {
  const { canais, fatores, rubricarTodas } = papel
  return (
    <details className="text-sm">
      <summary className="alvo-baixo cursor-pointer font-medium text-marca-700">Código, provas e rubrica</summary>
      <div className="mt-2 grid gap-x-6 gap-y-3 sm:grid-cols-2">
        <GrupoForm label="O código vai por">
          {CANAIS_DO_CODIGO.map(canal => (
            <LinhaDeMarcar
              key={canal}
              checked={canais.includes(canal)}
              aoMudar={com => mudar({ canais: alternar(canais, canal, com) })}
            >
              {ROTULOS_DOS_CANAIS[canal]}
            </LinhaDeMarcar>
          ))}
        </GrupoForm>
        <GrupoForm label="Para provar quem é">
          {PROVAS.map(({ chave: fator, nome, ajuda }) => (
            <LinhaDeMarcar
              key={fator}
              checked={fatores.includes(fator)}
              detalhe={ajuda}
              aoMudar={com => mudar({ fatores: alternar(fatores, fator, com) })}
            >
              {nome}
            </LinhaDeMarcar>
          ))}
          <LinhaDeMarcar checked={rubricarTodas} aoMudar={com => mudar({ rubricarTodas: com })}>
            Rubricar todas as páginas
          </LinhaDeMarcar>
        </GrupoForm>
      </div>
    </details>
  )
}

/**
 * The options for code, proofs and initials appear only for a role that counts as a signer.
 * Changing what the role does sends `papel` alone, so the hidden choices are kept and come back if
 * it signs again.
 */
function DeQuemEnvia(props: PropsDoPapel) {
  const { papel, mudar } = props
  const assina = contaComoSignatario(papel)
  return (
    <>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Quem preenche">
          <Selecao value={papel.origem} opcoes={ORIGENS} aoEscolher={origem => mudar({ origem })} />
        </CampoForm>
        <CampoForm label="O que faz">
          <Selecao<PapelDoSignatario>
            value={papel.papel}
            opcoes={ROTULOS_DOS_PAPEIS}
            aoEscolher={novo => mudar({ papel: novo })}
          />
        </CampoForm>
        <CampoForm label="O link vai por">
          <Selecao value={papel.canalDoLink} opcoes={LINKS} aoEscolher={canalDoLink => mudar({ canalDoLink })} />
        </CampoForm>
      </GradeDoFormulario>
      {assina && <ComoAssina {...props} />}
    </>
  )
}

/**
 * Keeps no state of its own: everything shown comes from `form`, and everything changed goes back
 * through `mudar`.
 */
export function PapeisDoModelo({ form, mudar, erros, config }: PartesDoEditor & { config: AssinaturasConfig }) {
  const { papeis, ordem, campos, modo, tipoDocumento } = form
  // Disables both buttons that add a role. `>=` also covers a template that is already above the
  // limit.
  const cheio = papeis.length >= maximoDeSignatarios
  // The path for every change to the list. `ordem` is always position plus one, and fields
  // pointing to a removed role go in the same update, so none is left without an owner. Removing B
  // from A, B, C leaves A with 1 and C with 2, and B's fields disappear.
  const mudarPapeis = (novos: readonly PapelDoModelo[]) => {
    const ids = new Set(novos.map(({ id }) => id))
    mudar({
      papeis: novos.map((papel, i) => ({ ...papel, ordem: i + 1 })),
      campos: campos.filter(({ papelId }) => ids.has(papelId)),
    })
  }
  async function removerPapel({ id, origem, rotulo }: PapelDoModelo) {
    // Counted before removal, so a length of 1 means that the company role being removed is the
    // last one.
    const daEmpresa = papeis.filter(papel => papel.origem === 'empresa')
    // Matters only for a contract that is to be signed; in every other case the role is removed
    // without a question.
    const ficaSemEmpresa =
      modo === 'assinatura' && tipoDocumento === 'contrato' && origem === 'empresa' && daEmpresa.length === 1
    const detalhes = [{ rotulo: 'Papel', valor: rotulo }]
    // The short circuit keeps the question from opening when it is not needed; a refusal leaves
    // the list as it was.
    if (ficaSemEmpresa && !(await confirmarContratoSemEmpresa('do modelo de contrato', detalhes))) return
    mudarPapeis(papeis.filter(papel => papel.id !== id))
  }
  return (
    <>
      <GrupoForm label="Ordem das assinaturas">
        <Segmentos
          rotulo="Ordem das assinaturas"
          valor={ordem}
          opcoes={ORDENS}
          aoMudar={nova => mudar({ ordem: nova })}
        />
      </GrupoForm>
      <GrupoForm label="Papéis" error={erros.papeis}>
        <ol aria-label="Papéis do modelo" className="flex flex-col gap-3">
          {papeis.map((papel, i) => {
            // `with` returns a new array, so the draft's own list is not mutated. Changing a name
            // also renumbers, which gives back the same numbers.
            const trocar = (mudanca: Partial<PapelDoModelo>) => mudarPapeis(papeis.with(i, { ...papel, ...mudanca }))
            // Swaps two neighbours. With A, B, C, i = 1 and para = -1, the first `with` gives A,
            // A, C and the second B, A, C. The disabled buttons at both ends matter: from the
            // first row, `with(-1)` would count from the end and overwrite the last role, and past
            // the last row it throws.
            const mover = (para: -1 | 1) => mudarPapeis(papeis.with(i, papeis[i + para]!).with(i + para, papel))
            // The key and the error names use the role's id, not its position, so text focus and
            // messages follow a role when it moves.
            return (
              <li key={papel.id}>
                <CartaoDeLinha
                  titulo={`${i + 1}. ${papel.rotulo.trim() || 'Sem nome'}`}
                  resumo={ROTULOS_DA_ORIGEM[papel.origem]}
                  acoes={
                    <>
                      <BotaoIcone title={`Subir ${papel.rotulo}`} disabled={!i} onClick={() => mover(-1)}>
                        <ArrowUp aria-hidden size={16} />
                      </BotaoIcone>
                      <BotaoIcone
                        title={`Descer ${papel.rotulo}`}
                        disabled={i === papeis.length - 1}
                        onClick={() => mover(1)}
                      >
                        <ArrowDown aria-hidden size={16} />
                      </BotaoIcone>
                      <BotaoRemover
                        rotulo="Tirar"
                        aria-label={`Tirar ${papel.rotulo}`}
                        onClick={() => void removerPapel(papel)}
                      />
                    </>
                  }
                >
                  <CampoForm label="Nome do papel" required error={erros[`papel:${papel.id}`]}>
                    <CampoTexto
                      maxLength={60}
                      placeholder="Colaborador, Empresa, Testemunha 1…"
                      value={papel.rotulo}
                      aoMudar={rotulo => trocar({ rotulo })}
                    />
                  </CampoForm>
                  {papel.origem === 'empresa' ? (
                    <SetorDoPapel papel={papel} mudar={trocar} erroDoSetor={erros[`setor:${papel.id}`]} />
                  ) : (
                    <DeQuemEnvia papel={papel} mudar={trocar} />
                  )}
                </CartaoDeLinha>
              </li>
            )
          })}
        </ol>
      </GrupoForm>
      <div className="flex flex-wrap gap-2">
        <Botao
          variante="secundario"
          disabled={cheio}
          onClick={() =>
            mudarPapeis([...papeis, papelPadrao(config, { id: novoIdDePapel(papeis), rotulo: '', origem: 'livre' })])
          }
        >
          + Papel
        </Botao>
        <BotaoAssinaturaDaEmpresa
          disabled={cheio}
          onClick={() => mudarPapeis([...papeis, novoPapelDaEmpresa(papeis)])}
        />
      </div>
    </>
  )
}
