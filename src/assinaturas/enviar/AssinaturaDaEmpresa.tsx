/*
 * Lets whoever prepares a document pick who signs for the company, and supplies the deadline and
 * reminder fields. The choice goes from sector to person: the outer card first deals with loading,
 * a read error or an empty list, and then hands its props to the inner form. That form keeps the
 * two chosen ids as local state and delivers whole objects through a callback. The signer's card
 * and the two fields keep no state: they show what they receive and report changes to the parent.
 */
import { type ReactNode, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { DIAS_ENTRE_LEMBRETES, HORAS_DO_LEMBRETE, MAXIMO_DO_CARGO, PRAZO_EM_DIAS } from '../envelope/constantes'
import { descreverLembrete } from '../envelope/lembrete'
import type { LembreteAutomatico, SetorDeAssinatura } from '../tipos'

/**
 * Admins get a link to the settings; anyone else, or a session with no actor yet, gets a sentence
 * saying who can do it. It reads the session, so it has to be rendered under the provider that
 * useAuth needs.
 */
function OndeSeCadastra() {
  const { ator } = useAuth()
  const onde = 'Assinaturas → Configurações → Setores e responsáveis'
  if (!ator || !temPapel(ator, 'Admin')) return `O Administrador cadastra em ${onde}.`
  return (
    <>
      Cadastre em <LinkDeRota to="/app/assinaturas-configuracoes?aba=setores">{onde}</LinkDeRota>.
    </>
  )
}
/**
 * The usual choices, before diasQueSeOferecem adjusts them. A stored 45 joins them at the end even
 * if it is over the maximum, a stored 3 is not repeated, and a stored 0 is left out.
 */
const DIAS_DE_LEMBRETE = [1, 2, 3, 4, 5, 7, 10, 15, 20, 30]

export const BotaoAssinaturaDaEmpresa = (props: { onClick: () => void; disabled?: boolean }) => (
  <Botao variante="secundario" {...props}>
    + Adicionar assinatura da empresa
  </Botao>
)

/**
 * Both the outer card and the inner form take these props, since the first passes everything on to
 * the second.
 */
interface PropsDaEscolha {
  setores: readonly SetorDeAssinatura[]
  carregando?: boolean
  erro?: string
  /** Os uids de quem já assina pela empresa neste documento. */
  jaUsados?: readonly string[]
  /** O id do setor que um modelo já escolheu. */
  setorFixo?: string
  titulo?: string
  /**
   * Hands over the objects, not the ids. For the person to leave the list afterwards, the parent
   * has to send the uid back in "jaUsados".
   */
  aoEscolher: (escolha: { setor: SetorDeAssinatura; responsavel: SetorDeAssinatura['responsaveis'][number] }) => void
  /**
   * Without it the card has no close button.
   */
  aoCancelar?: () => void
  rotuloDoBotao?: string
  rotuloDoCancelar?: string
}

/**
 * The text of the empty option tells why the second list can't be used yet. "pessoas" comes
 * without those already signing, so a sector whose people have all been added also reads as having
 * nobody available.
 */
function primeiraOpcao(setor: SetorDeAssinatura | undefined, pessoas: readonly unknown[]): string {
  if (!setor) return '— escolha o setor antes —'
  return pessoas.length ? '— escolha a pessoa —' : '— ninguém disponível —'
}

/**
 * Noun and verb both change with the number, so the two forms are written whole. The caller skips
 * zero.
 */
const deFora = (n: number): string =>
  `${n === 1 ? '1 pessoa do setor não aparece' : `${n} pessoas do setor não aparecem`}: usuário desativado ou sem e-mail real no cadastro de usuários (o código vai para o e-mail).`

/**
 * Sector and person are looked up again on each render from the stored ids. If the lists change
 * and an id is gone, the lookup gives undefined and the button is disabled, instead of an old copy
 * being sent.
 */
function SetorEResponsavel(props: PropsDaEscolha) {
  const { setores, jaUsados = [], aoEscolher, rotuloDoBotao = 'Adicionar' } = props
  // O setor do modelo pode já não existir: escolhe-se outro.
  const setorFixo = setores.find(({ id }) => id === props.setorFixo)?.id
  // "every" is also true for an empty list, but the outer card renders this form only when there
  // is at least one sector.
  const ninguem = setores.every(({ responsaveis }) => !responsaveis.length)
  const [escolha, escolher] = useState({ setorId: '', uid: '' })
  // The template's sector wins over the local choice, and the sector field is locked while it
  // exists.
  const setorId = setorFixo ?? escolha.setorId
  const setor = setores.find(({ id }) => id === setorId)
  const pessoas = setor?.responsaveis.filter(({ uid }) => !jaUsados.includes(uid)) ?? []
  // Searched among the people still available, so someone who has just become used stops being the
  // selection, even with the uid still in the state.
  const responsavel = pessoas.find(({ uid }) => uid === escolha.uid)
  // The check repeats the button's disabled rule and also assures the compiler that both exist.
  // Afterwards only the person is cleared: the sector stays, so a second person from it can be
  // added straight away.
  const adicionar = () => {
    if (!setor || !responsavel) return
    aoEscolher({ setor, responsavel })
    escolher({ setorId, uid: '' })
  }
  // The two warnings exclude each other: one is for when no sector has anybody, the other for when
  // just the chosen one is empty. Changing the sector clears the person, who belonged to the
  // previous one. The "!!" before the count matters, because React would print a bare 0 on the
  // screen.
  return (
    <div className="flex flex-col gap-3">
      {ninguem && (
        <Aviso>
          Nenhum setor tem responsável ainda. <OndeSeCadastra />
        </Aviso>
      )}
      <GradeDoFormulario>
        <CampoForm label="Setor">
          <SelecaoComBusca
            aria-label="Setor que assina pela empresa"
            buscar
            ordenar
            disabled={!!setorFixo}
            value={setorId}
            aoEscolher={novo => escolher({ setorId: novo, uid: '' })}
            vazio="— escolha o setor —"
            opcoes={setores.map(({ id, nome, responsaveis }) => ({
              id,
              nome: `${nome} (${quantidadeComNome(responsaveis.length, 'responsável', 'responsáveis')})`,
            }))}
          />
        </CampoForm>
        <CampoForm label="Quem assina">
          <SelecaoComBusca
            aria-label="Responsável que assina pela empresa"
            buscar
            ordenar
            disabled={!pessoas.length}
            value={responsavel?.uid ?? ''}
            aoEscolher={uid => escolher({ setorId, uid })}
            vazio={primeiraOpcao(setor, pessoas)}
            opcoes={pessoas.map(({ uid, nome, email }) => ({ id: uid, nome: `${nome} · ${email}` }))}
          />
        </CampoForm>
      </GradeDoFormulario>
      {!ninguem && setor && !setor.responsaveis.length && (
        <Aviso>
          O setor {setor.nome} ainda não tem responsável. <OndeSeCadastra />
        </Aviso>
      )}
      {!!setor?.foraDaRegra && <NotaDoFormulario>{deFora(setor.foraDaRegra)}</NotaDoFormulario>}
      <Botao variante="secundario" className="self-start" disabled={!responsavel} onClick={adicionar}>
        {rotuloDoBotao}
      </Botao>
      <NotaDoFormulario>
        O código de confirmação vai para o e-mail do cadastro de usuários. A pessoa assina em Minhas assinaturas (também
        em lote).
      </NotaDoFormulario>
    </div>
  )
}

export function EscolhaDoAssinanteDaEmpresa(props: PropsDaEscolha) {
  const { setores, carregando, erro, titulo = 'Assinatura da empresa', aoCancelar, rotuloDoCancelar = 'Fechar' } = props
  // An error comes before the empty list, so a failed read is not shown as "no sector registered".
  // Null means nothing stands in the way of the form. Loading is tested further down, ahead of
  // both.
  const impedimento = erro ? (
    `Não consegui ler os setores: ${erro}`
  ) : setores.length ? null : (
    <>
      Nenhum setor cadastrado. <OndeSeCadastra />
    </>
  )
  return (
    <CartaoDeLinha
      titulo={titulo}
      acoes={
        aoCancelar && (
          <Botao variante="fantasma" onClick={aoCancelar}>
            {rotuloDoCancelar}
          </Botao>
        )
      }
    >
      {carregando ? 'Lendo os setores…' : impedimento ? <Aviso>{impedimento}</Aviso> : <SetorEResponsavel {...props} />}
    </CartaoDeLinha>
  )
}

interface PropsDoCartao {
  nome: string
  email: string
  setorNome?: string
  cargo?: string | null
  aoRemover?: () => void
  /**
   * The job title field appears only when this callback is given.
   */
  aoMudarCargo?: (cargo: string) => void
  extra?: ReactNode
  /** Dentro de outro cartão, que já diz de quem é. */
  semMoldura?: boolean
}

/**
 * The same content goes into one of two frames: its own card or, with "semMoldura", a plain block
 * with the title and the remove button on a line above. CartaoDaPessoa uses the second to avoid a
 * card inside a card.
 */
export function CartaoDoAssinanteDaEmpresa(props: PropsDoCartao) {
  const { nome, email, setorNome, cargo, aoRemover, aoMudarCargo, extra, semMoldura } = props
  const titulo = setorNome ? `Pela empresa — ${setorNome}` : 'Pela empresa'
  // Stays undefined without a callback, and then no button is drawn in either frame.
  const remover = aoRemover && <BotaoRemover onClick={aoRemover} />
  const conteudo = (
    <div className="flex flex-col items-start gap-3 text-sm">
      <p>
        <b className="font-semibold">{nome || 'Sem nome'}</b> ·{' '}
        {email ? `código para ${email} (cadastro de usuários)` : 'sem e-mail'}
      </p>
      {aoMudarCargo && (
        <CampoForm label="Cargo impresso (opcional)" className="w-full max-w-xs">
          <CampoTexto
            aria-label="Cargo de quem assina pela empresa"
            maxLength={MAXIMO_DO_CARGO}
            placeholder="Ex.: Diretor"
            value={cargo ?? ''}
            aoMudar={aoMudarCargo}
          />
        </CampoForm>
      )}
      {extra}
    </div>
  )
  if (!semMoldura)
    return (
      <CartaoDeLinha titulo={titulo} acoes={remover}>
        {conteudo}
      </CartaoDeLinha>
    )
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center justify-between gap-2 text-sm text-slate-600">
        {titulo}
        {remover}
      </div>
      {conteudo}
    </div>
  )
}

interface PropsDoPrazo {
  dias: number
  aoMudar: (dias: number) => void
  ajuda?: string
  error?: string | false | null
}

/**
 * The number 0 stands for an empty field, in both directions: clearing the text reports 0, and 0
 * is shown as blank. Only the first three digits count, so "1200" becomes 120. The limits appear
 * just as a hint; a value outside them is still reported, and the message comes from the parent in
 * "error".
 */
export const CampoPrazoEmDias = ({ dias, aoMudar, ajuda, error }: PropsDoPrazo) => (
  <CampoForm
    label="Prazo para assinar, em dias"
    hint={[`(${PRAZO_EM_DIAS.minimo} a ${PRAZO_EM_DIAS.maximo})`, ajuda].filter(Boolean).join(' ')}
    error={error}
  >
    <CampoTexto
      inputMode="numeric"
      value={dias || ''}
      aoMudar={texto => aoMudar(Number(soDigitos(texto).slice(0, 3)))}
    />
  </CampoForm>
)

interface PropsDoLembrete {
  /**
   * Both numbers at zero mean no reminder by day.
   */
  lembrete: LembreteAutomatico
  aoMudar: (lembrete: LembreteAutomatico) => void
  /** O de tantos em tantos dias, que vale quando não há lembrete por dia. */
  aCadaDias?: number
  aoTirar?: () => void
}

/** O que está guardado aparece, ainda que não seja das escolhas de sempre. */
export const diasQueSeOferecem = (porDias: number): number[] =>
  [...new Set([porDias, ...DIAS_DE_LEMBRETE])]
    .filter(n => n > 0 && (n === porDias || n <= DIAS_ENTRE_LEMBRETES.maximo))
    .sort((a, b) => a - b)

export function CampoLembreteAutomatico({ lembrete, aoMudar, aCadaDias = 0, aoTirar }: PropsDoLembrete) {
  const { vezesPorDia, porDias } = lembrete
  // Keeps the two numbers consistent. Choosing 0 times also zeroes the days; going from 0 to 2
  // times starts with 3 days; going from 2 to 1 keeps the days already chosen.
  const mudarVezes = (n: number) => aoMudar({ vezesPorDia: n, porDias: n && (porDias || 3) })
  // The "—" option exists only while there is no reminder: the days are then 0, a value that
  // diasQueSeOferecem drops, and the select needs an option that matches it. In the note, the
  // reminder by day comes before the one every so many days, and the button to remove the latter
  // shows only when it is the one in force and the parent gave "aoTirar".
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-2 text-sm font-semibold">Lembrete automático</legend>
      <GradeDoFormulario>
        <CampoForm label="Quantas vezes por dia">
          <SelecaoComBusca value={vezesPorDia} aoEscolher={valor => mudarVezes(Number(valor))}>
            <option value={0}>Sem lembrete</option>
            {[1, 2, 3].map(n => (
              <option key={n} value={n}>{`${quantidadeComNome(n, 'vez', 'vezes')} por dia`}</option>
            ))}
          </SelecaoComBusca>
        </CampoForm>
        <CampoForm label="Por quantos dias">
          <SelecaoComBusca
            disabled={!vezesPorDia}
            value={porDias}
            aoEscolher={dias => aoMudar({ vezesPorDia, porDias: Number(dias) })}
          >
            {!vezesPorDia && <option value={0}>—</option>}
            {diasQueSeOferecem(porDias).map(n => (
              <option key={n} value={n}>{`por ${quantidadeComNome(n, 'dia', 'dias')}`}</option>
            ))}
          </SelecaoComBusca>
        </CampoForm>
      </GradeDoFormulario>
      <NotaDoFormulario>
        {vezesPorDia
          ? `${descreverLembrete(lembrete)}. Pelo mesmo canal do link; nunca depois que a pessoa responder nem depois do prazo.`
          : aCadaDias
            ? `Sai um lembrete a cada ${quantidadeComNome(aCadaDias, 'dia', 'dias')}. `
            : `Ninguém é lembrado automaticamente (dá para lembrar à mão no documento). Lembretes saem só das ${HORAS_DO_LEMBRETE.de}h às ${HORAS_DO_LEMBRETE.ate}h.`}
        {!vezesPorDia && aCadaDias > 0 && aoTirar && (
          <Botao variante="escritorio" onClick={aoTirar}>
            Tirar o lembrete
          </Botao>
        )}
      </NotaDoFormulario>
    </fieldset>
  )
}
