/*
 * Edits one person of a sending: place in the order, contacts, role, link channel and proofs of
 * identity. Nothing is stored here; each field builds a new copy of the person and hands it to
 * "mudar", and the parent has to return it as a prop for the change to appear. Company signers get
 * a reduced card with just the job title to edit, while the others get the fields for link and
 * proofs. What can be chosen depends on the person's own data and on the capabilities received.
 */
import { ArrowDown, ArrowUp } from 'lucide-react'
import type { ReactNode } from 'react'
import { alternar } from '@/data/empresa/alternar'
import { cpfValido } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import {
  CANAIS_DO_CODIGO,
  MAXIMO_DO_ANEXO_PEDIDO,
  MAXIMO_DO_NOME,
  ROTULOS_DOS_CANAIS,
  ROTULOS_DOS_PAPEIS,
} from '../envelope/constantes'
import { celularNormalizado } from '../envelope/contatos'
import { METODOS } from '../envelope/metodos'
import { canalDoCodigoDisponivel, canalDoLinkDisponivel } from '../envelope/pedido'
import { FATORES_DE_CONFIRMACAO } from '../envelope/provas'
import { contaComoSignatario, nomeDe } from '../envelope/situacao'
import type {
  AssinaturasConfig,
  CanalDoLink,
  MetodoDeAssinatura,
  ModoDoEnvelope,
  PapelDoModelo,
  PapelDoSignatario,
  PessoaDoEnvio,
} from '../tipos'
import { CartaoDoAssinanteDaEmpresa } from './AssinaturaDaEmpresa'
import type { Capacidades } from './pessoaDoEnvio'
import { mudarContato } from './pessoasDoEnvio'

/**
 * The order here is the order on the screen. By entregaOSistema, the first two are delivered by
 * the system, while the plain link is passed on by someone.
 */
const CANAIS_DO_LINK = ['email', 'whatsapp', 'link'] as const

/**
 * Being a full record, it makes the compiler ask for a label when a method is added to the type.
 * The order on the screen comes from METODOS, not from here.
 */
const ROTULOS_DOS_METODOS: Readonly<Record<MetodoDeAssinatura, string>> = {
  codigo: 'Na tela, com o código',
  certificado: 'Com certificado digital',
  govbr: 'Pela conta do governo',
}

interface PropsDaPessoa {
  pessoa: PessoaDoEnvio
  /**
   * Receives the whole person, not just the changed fields.
   */
  mudar: (pessoa: PessoaDoEnvio) => void
  modo: ModoDoEnvelope
  config: AssinaturasConfig
  /**
   * May not be there yet: the code below tests it before reading from it.
   */
  capacidades: Capacidades
  /** O do modelo, que ela preenche. */
  papelDoModelo?: PapelDoModelo
}

function Contatos({ pessoa, mudar, config, capacidades, papelDoModelo: papel }: PropsDaPessoa) {
  const { nome, email, celular, cpf } = pessoa
  // E-mail, phone and CPF go through mudarContato, whose result replaces the whole person; the
  // name is the one field here that skips it. The parameter's type is taken from that function, so
  // the two can't drift apart.
  const contato = (mudanca: Parameters<typeof mudarContato>[1]) =>
    mudar(mudarContato(pessoa, mudanca, { config, capacidades, papel }))
  // Blank contacts show no error, because the trimmed text is tested first and an empty one ends
  // the expression. A half-typed one shows the message but is still passed up as written;
  // otherwise typing would be impossible.
  return (
    <GradeDoFormulario minimo={LARGURA_ESTREITA}>
      <CampoForm label="Nome" required>
        <CampoTexto maxLength={MAXIMO_DO_NOME} value={nome} aoMudar={novo => mudar({ ...pessoa, nome: novo })} />
      </CampoForm>
      <CampoForm label="E-mail" error={email.trim() && !emailValido(email.trim()) && 'Este e-mail não serve.'}>
        <CampoTexto type="email" value={email} aoMudar={novo => contato({ email: novo })} />
      </CampoForm>
      <CampoForm
        label="Celular"
        error={celular.trim() && !celularNormalizado(celular) && 'Informe o DDD e os nove números.'}
      >
        <CampoTexto type="tel" value={celular} aoMudar={novo => contato({ celular: novo })} />
      </CampoForm>
      <CampoForm label="CPF" error={cpf.trim() && !cpfValido(cpf) && 'Este CPF não confere.'}>
        <CampoTexto inputMode="numeric" value={cpf} aoMudar={novo => contato({ cpf: novo })} />
      </CampoForm>
    </GradeDoFormulario>
  )
}

function Provas({ pessoa, mudar, modo, capacidades }: PropsDaPessoa) {
  // A person without "metodos" counts as signing with the code, and the box for it appears ticked.
  const { canais, fatores, anexoPedido = '', rubricarTodas, metodos = ['codigo'] } = pessoa
  // A method already ticked stays on offer even when it is not available, so that it can be
  // unticked. Filtering METODOS, instead of joining the two lists, keeps the order fixed and
  // avoids repeats.
  const oferecidos = METODOS.filter(
    metodo => capacidades?.metodos?.find(({ canal }) => canal === metodo)?.disponivel || metodos.includes(metodo),
  )
  // The signing methods appear only outside "espelho" and when there is a choice to make. The last
  // ticked one is locked, so the list can't be emptied here, and each change is put back in the
  // order of METODOS. Unticking "anexo" hides its text field but leaves the text in the person, so
  // it returns if the factor is ticked again.
  return (
    <details className="text-sm">
      <summary className="alvo-baixo cursor-pointer font-medium text-marca-700">Código, provas e rubrica</summary>
      <div className="mt-2 grid gap-x-6 gap-y-3 sm:grid-cols-2">
        <GrupoForm label="O código vai por">
          {CANAIS_DO_CODIGO.map(canal => {
            // An unavailable channel is locked only while unticked. One that was ticked and lost
            // its contact can still be removed, but not ticked again until it is available.
            const { disponivel, motivo } = canalDoCodigoDisponivel(pessoa, canal, capacidades)
            const marcado = canais.includes(canal)
            return (
              <LinhaDeMarcar
                key={canal}
                checked={marcado}
                disabled={!disponivel && !marcado}
                detalhe={motivo}
                aoMudar={com => mudar({ ...pessoa, canais: alternar(canais, canal, com) })}
              >
                {ROTULOS_DOS_CANAIS[canal]}
              </LinhaDeMarcar>
            )
          })}
        </GrupoForm>
        <GrupoForm label="Para provar quem é">
          {FATORES_DE_CONFIRMACAO.map(({ chave: fator, nome, ajuda }) => {
            // The same rule for the CPF factor: without a valid CPF it can't be ticked, yet if it
            // already was, it can be taken off. The reason then replaces the usual help text.
            const semCpf = fator === 'cpf' && !cpfValido(pessoa.cpf)
            return (
              <LinhaDeMarcar
                key={fator}
                checked={fatores.includes(fator)}
                disabled={semCpf && !fatores.includes(fator)}
                detalhe={semCpf ? 'sem CPF válido' : ajuda}
                aoMudar={com => mudar({ ...pessoa, fatores: alternar(fatores, fator, com) })}
              >
                {nome}
              </LinhaDeMarcar>
            )
          })}
          {fatores.includes('anexo') && (
            <CampoTexto
              aria-label={`Qual anexo ${nomeDe(pessoa)} envia`}
              placeholder="Ex.: comprovante de residência"
              maxLength={MAXIMO_DO_ANEXO_PEDIDO}
              value={anexoPedido}
              aoMudar={novo => mudar({ ...pessoa, anexoPedido: novo })}
            />
          )}
        </GrupoForm>
        {modo !== 'espelho' && oferecidos.length > 1 && (
          <GrupoForm label="Como pode assinar">
            {oferecidos.map(metodo => (
              <LinhaDeMarcar
                key={metodo}
                checked={metodos.includes(metodo)}
                disabled={metodos.length === 1 && metodos.includes(metodo)}
                aoMudar={com =>
                  mudar({ ...pessoa, metodos: METODOS.filter(m => alternar(metodos, metodo, com).includes(m)) })
                }
              >
                {ROTULOS_DOS_METODOS[metodo]}
              </LinhaDeMarcar>
            ))}
          </GrupoForm>
        )}
        <GrupoForm label="Rubrica">
          <LinhaDeMarcar checked={rubricarTodas} aoMudar={com => mudar({ ...pessoa, rubricarTodas: com })}>
            Rubricar todas as páginas
          </LinhaDeMarcar>
        </GrupoForm>
      </div>
    </details>
  )
}

/**
 * Shown in the card's summary line; a new origin in the type requires a label here.
 */
const ORIGENS: Readonly<Record<PessoaDoEnvio['origem'], string>> = {
  ficha: 'Colaborador',
  fora: 'Pessoa de fora',
  eu: 'Você',
  empresa: 'Pela empresa',
}

interface Props extends PropsDaPessoa {
  /** A partir de 1, quando assinam um depois do outro. */
  posicao: number | null
  /**
   * The number of places in the order; the arrows appear only when it is above one.
   */
  total: number
  setorNome: string
  /**
   * Minus one goes up, plus one goes down. The card only asks; reordering is up to the parent.
   */
  aoMover: (para: -1 | 1) => void
  aoRemover: () => void
}

/**
 * What is not about order, sector or removal is gathered in "daPessoa" and passed whole to the
 * contact and proof blocks.
 */
export function CartaoDaPessoa({ posicao, total, setorNome, aoMover, aoRemover, ...daPessoa }: Props) {
  const { pessoa, mudar, capacidades } = daPessoa
  const { origem, papel, canalDoLink, desligado, email, celular } = pessoa
  const nome = nomeDe(pessoa)
  // Contacts are typed here only for people from outside. For the other origins they are not
  // editable in this card.
  const doSistema = origem !== 'fora'
  // A function that returns the button, not a component. "parado" locks it at the ends: in first
  // place of three, "Subir" is off and "Descer" is on. The name goes into the label so that a
  // screen reader can tell the cards apart.
  const mover = (para: -1 | 1, icone: ReactNode, rotulo: string, parado: boolean) => (
    <BotaoIcone title={rotulo} aria-label={`${rotulo}: ${nome}`} disabled={parado} onClick={() => aoMover(para)}>
      {icone}
    </BotaoIcone>
  )
  // Places start at 1, so the title can test "posicao" directly: place 2 reads "2. Ana", and null
  // leaves out both number and arrows. The summary shows a contact for "ficha" alone: the e-mail,
  // else the phone, else a notice. Turning someone into an observer hides the link channel and the
  // proofs but changes only the role, so the earlier choices come back with it.
  return (
    <CartaoDeLinha
      titulo={`${posicao ? `${posicao}. ` : ''}${nome}${desligado ? ' (desligado)' : ''}`}
      resumo={[ORIGENS[origem], origem === 'ficha' && (email || celular || 'sem contato na ficha')]
        .filter(Boolean)
        .join(' · ')}
      acoes={
        <>
          {posicao !== null && total > 1 && (
            <>
              {mover(-1, <ArrowUp aria-hidden size={16} />, 'Subir', posicao === 1)}
              {mover(1, <ArrowDown aria-hidden size={16} />, 'Descer', posicao === total)}
            </>
          )}
          <BotaoRemover aria-label={`Tirar ${nome}`} rotulo="Tirar" onClick={aoRemover} />
        </>
      }
    >
      {origem === 'empresa' ? (
        <CartaoDoAssinanteDaEmpresa
          semMoldura
          nome={pessoa.nome}
          email={email}
          setorNome={setorNome}
          cargo={pessoa.cargo}
          aoMudarCargo={cargo => mudar({ ...pessoa, cargo })}
        />
      ) : (
        <>
          {!doSistema && <Contatos {...daPessoa} />}
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="O que faz">
              <Selecao<PapelDoSignatario>
                value={papel}
                opcoes={ROTULOS_DOS_PAPEIS}
                aoEscolher={novo => mudar({ ...pessoa, papel: novo })}
              />
            </CampoForm>
            {contaComoSignatario(pessoa) && (
              <CampoForm
                label="O link vai por"
                error={capacidades && canalDoLinkDisponivel(pessoa, canalDoLink, capacidades).motivo}
              >
                <Selecao<CanalDoLink>
                  value={canalDoLink}
                  aoEscolher={canal => mudar({ ...pessoa, canalDoLink: canal })}
                >
                  {CANAIS_DO_LINK.map(canal => {
                    // Unavailable channels can't be picked, and their reason goes beside the name.
                    // The current channel is left without it because the field's error already
                    // shows that reason.
                    const { disponivel, motivo } = canalDoLinkDisponivel(pessoa, canal, capacidades)
                    return (
                      <option key={canal} value={canal} disabled={!disponivel}>
                        {`${ROTULOS_DOS_CANAIS[canal]}${motivo && canal !== canalDoLink ? ` — ${motivo}` : ''}`}
                      </option>
                    )
                  })}
                </Selecao>
              </CampoForm>
            )}
          </GradeDoFormulario>
          {contaComoSignatario(pessoa) && <Provas {...daPessoa} />}
        </>
      )}
    </CartaoDeLinha>
  )
}
