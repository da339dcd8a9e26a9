/*
 * Edits which vouchers the person receives and which benefit profile applies, and suggests a
 * profile from the post or from the job function. A choice in the select and a click on a
 * suggestion go through the same hook, which recomputes the change from the stored record and
 * writes it to the form. The suggestion is worked out again from the form on each render, so it
 * follows the profile just chosen. Nothing is saved here; that is left to the form's own save.
 */
import type { FichaAberta, PropsDaAba } from '@/cadastro/ficha/tipos'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { type SugestaoDePerfil, sugestaoDePerfilDoPosto } from '../perfis/perfilDoPosto'
import { perfisAtivos, trocarPerfilDaPessoa } from '../perfis/perfis'
import type { PerfilBeneficio } from '../tipos'

/**
 * Written in lower case because they are placed inside the parentheses of the post's sentence.
 */
const MOTIVOS = { contrato: 'contrato do tomador', liberalidade: 'liberalidade da empresa' }

/**
 * Returns an empty text when the suggestion does not come from a post, and the caller relies on
 * that to fall back to the function's sentence. The reference is optional: without it the
 * parentheses hold only the reason, with no loose comma.
 */
function fraseDoPosto({ posto, perfil }: SugestaoDePerfil, cargo: string): string {
  if (!posto) return ''
  const { nome, daFuncao, motivo, referencia } = posto
  const detalhe = [MOTIVOS[motivo], referencia].filter(Boolean).join(', ')
  return `O posto ${nome} pede o perfil "${perfil.nome}"${daFuncao ? ` para ${cargo}` : ''} (${detalhe}).`
}

function fraseDaSugestao(sugestao: SugestaoDePerfil, cargo: string): string {
  const { tipo, perfil, alternativa } = sugestao
  const doPosto = fraseDoPosto(sugestao, cargo)
  // The two cases where another profile was chosen end the text early: they only point out the
  // difference, and do not ask the person to save.
  if (tipo === 'outroDoPosto') return `${doPosto} O escolhido é outro — se foi de propósito, deixe como está.`
  if (tipo === 'outroDaFuncao')
    return `O perfil escolhido não é o da função ${cargo} — o dela é "${perfil.nome}". Se foi de propósito, deixe como está.`
  // Present when post and function point to different profiles; the sentence names the second one
  // because a button for it appears as well.
  const outro = alternativa ? ` A função ${cargo} tem outro: "${alternativa.perfil.nome}".` : ''
  return `${doPosto || `A função ${cargo} tem o perfil "${perfil.nome}".`}${outro} Depois, Salvar alterações.`
}

/** O perfil novo vale deste mês em diante: os meses passados continuam com o que a pessoa tinha. */
function useTrocarPerfil({ guardada, mudar }: FichaAberta) {
  const { user } = useAuth()
  return (id: string, origem?: { tipo: SugestaoDePerfil['origem']; postoId?: string }) => {
    // Taken from the stored record and not from the form, so trying several profiles before saving
    // counts as one change. Going from A to B and then to C is computed as A to C, and B leaves no
    // trace in the previous profiles.
    const { perfilBeneficioOrigem, perfisAnteriores } = guardada ?? {}
    // The stored origin and history go first to undo what an earlier unsaved choice put in the
    // form. The result of trocarPerfilDaPessoa comes after them, so whatever it returns prevails.
    mudar({
      perfilBeneficioOrigem,
      perfisAnteriores,
      ...trocarPerfilDaPessoa(guardada ?? {}, id, { origem: origem?.tipo, postoId: origem?.postoId, por: user?.uid }),
    })
  }
}

/**
 * Offers at most two buttons, one for the suggested profile and one for the function's
 * alternative. When the chosen profile merely differs from the function's, there is no button for
 * the suggested one, just the notice.
 */
function Sugestao({ ficha }: PropsDaAba) {
  const { form, lotacao, postos, parametros } = ficha
  const trocarPerfil = useTrocarPerfil(ficha)
  const cargo = form.cargo ?? ''
  // Uses the post of the current lotacao; if it is not in the list, posto is undefined and the
  // suggestion is made without it.
  const posto = postos.find(({ id }) => id === lotacao.postoId)
  const sugestao = sugestaoDePerfilDoPosto(parametros.perfis, cargo, form.perfilBeneficioId, posto, hoje())
  if (!sugestao) return null
  const { tipo, perfil, origem, alternativa } = sugestao
  // Records where the choice came from along with the post at that moment, even when the profile
  // used is the function's.
  const usar = ({ id }: PerfilBeneficio, tipo: SugestaoDePerfil['origem']) =>
    trocarPerfil(id, { tipo, postoId: posto?.id })
  // The post is named only when there is something to tell it apart from: a profile already chosen
  // or the function's alternative.
  const rotulo = tipo === 'outroDoPosto' || alternativa ? 'Usar o do posto' : 'Usar este perfil'
  return (
    <Aviso
      gravidade={tipo === 'sugerir' ? 'info' : 'atencao'}
      acoes={
        <>
          {tipo !== 'outroDaFuncao' && (
            <Botao variante="escritorio" onClick={() => usar(perfil, origem)}>
              {rotulo}
            </Botao>
          )}
          {alternativa && (
            <Botao variante="escritorio" onClick={() => usar(alternativa.perfil, 'funcao')}>
              Usar o da função
            </Botao>
          )}
        </>
      }
    >
      {fraseDaSugestao(sugestao, cargo)}
    </Aviso>
  )
}

/**
 * The const assertion keeps the field names as literal types, which is what lets marcado index the
 * form with them.
 */
const VALES = [
  ['usaVT', 'Recebe vale-transporte'],
  ['usaVR', 'Recebe vale-refeição'],
  ['usaVA', 'Recebe vale-alimentação'],
] as const

/** Sem dizer nada do VA, quem recebe refeição recebe também alimentação. */
const marcado = ({ form }: FichaAberta, campo: (typeof VALES)[number][0]): boolean =>
  campo === 'usaVA' ? (form.usaVA ?? form.usaVR === true) : form[campo] === true

export function PerfilDaFicha({ ficha }: PropsDaAba) {
  const { form, mudar, parametros } = ficha
  const trocarPerfil = useTrocarPerfil(ficha)
  const escolhido = form.perfilBeneficioId ?? ''
  // Searched among all profiles, archived ones included, so that a chosen profile no longer on
  // offer can still be named.
  const atual = parametros.perfis.find(({ id }) => id === escolhido)
  // Only active profiles are offered. If the chosen one is not among them, an extra option is
  // added for it; without that the select would have no option matching its value.
  const perfis = perfisAtivos(parametros.perfis)
  return (
    <SecaoDoFormulario
      id="beneficios"
      titulo="O que a pessoa recebe"
      descricao="A convenção da categoria decide os valores; o que ela não prevê vem do perfil."
    >
      <div className="flex flex-wrap gap-x-8">
        {VALES.map(([campo, rotulo]) => (
          <LinhaDeMarcar key={campo} checked={marcado(ficha, campo)} aoMudar={sim => mudar({ [campo]: sim })}>
            {rotulo}
          </LinhaDeMarcar>
        ))}
      </div>
      <CampoForm label="Perfil de benefício" className="max-w-md">
        <Selecao value={escolhido} aoEscolher={trocarPerfil}>
          <option value="">Nenhum</option>
          {escolhido && !perfis.some(({ id }) => id === escolhido) && (
            <option value={escolhido}>{atual ? `${atual.nome} (arquivado)` : 'Perfil apagado'}</option>
          )}
          {perfis.map(({ id, nome }) => (
            <option key={id} value={id}>
              {nome}
            </option>
          ))}
        </Selecao>
      </CampoForm>
      <Sugestao ficha={ficha} />
    </SecaoDoFormulario>
  )
}
