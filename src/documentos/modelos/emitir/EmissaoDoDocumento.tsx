/*
 * Runs the window that issues documents from a model: it gathers targets, answers and company,
 * validates them, issues one document per target and opens the papers together. Answers are turned
 * into values once and shared by all targets, while `valoresDoAlvo` adds what belongs to each and
 * tells which fields are missing. If something is missing, a reason must be given before anything
 * is issued. When only part of the batch goes through, the window stays open with the issued ones
 * unmarked, so trying again covers the rest.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useMemo, useRef, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useMarcaDaCarta } from '../../cartas/useMarcaDaCarta'
import { rotuloDoCampo } from '../campos/camposAutomaticos'
import { valoresDasRespostas } from '../campos/valoresDasRespostas'
import { type ValoresDoAlvo, valoresDoAlvo } from '../campos/valoresDoAlvo'
import type { AutorDoModelo } from '../guardar/gravarModeloDeDocumento'
import { ALVOS, type ModeloGuardado } from '../modelo'
import { CampoDaPergunta } from './CampoDaPergunta'
import { candidatosDoAlvo } from './candidatosDoAlvo'
import { EscolhaDosAlvos } from './EscolhaDosAlvos'
import { emitirDocumentos, fraseDaEmissao, papelDosEmitidos } from './emitirDocumentos'
import { LIMITES_DA_EMISSAO } from './limitesDaEmissao'
import { useCadastrosDaEmissao } from './useCadastrosDaEmissao'

interface Props {
  modelo: ModeloGuardado
  emissor: AutorDoModelo
  aoFechar: () => void
}

/**
 * Both parts hold raw text as typed; an empty `empresaId` means none was chosen.
 */
interface Rascunho {
  empresaId: string
  respostas: Record<string, string>
}

/**
 * Joins the target's identity to its values, so the gaps, the request and the later unmarking all
 * work from the same list.
 */
interface Escolhido extends ValoresDoAlvo {
  /** Nulo no documento que não é sobre ninguém. */
  id: string | null
  nome: string
}

/** Com os dados que faltam à vista, quem emite assim diz por quê; nulo, se preferiu voltar. */
async function confirmarLacunas(modelo: ModeloGuardado, escolhidos: readonly Escolhido[]): Promise<string | null> {
  // The same field may be missing for many people; the set names it once in the message.
  const faltam = new Set(escolhidos.flatMap(({ faltam }) => faltam))
  const nomes = Array.from(faltam, campo => rotuloDoCampo(campo, modelo.campos))
  const motivo = await pedirTexto({
    titulo: 'Emitir com espaços em branco?',
    mensagem: `Os dados que faltam saem como uma linha, para preencher à caneta: ${nomes.join(', ')}. O motivo e o seu nome ficam no registro do documento.`,
    tom: 'atencao',
    rotulo: 'Motivo',
    minimo: LIMITES_DA_EMISSAO.menorMotivo,
    maximo: LIMITES_DA_EMISSAO.motivo,
    confirmar: 'Emitir assim',
    cancelar: 'Voltar',
  })
  // A reason made only of spaces counts as none, and `emitir` treats null as giving up.
  return motivo?.trim() || null
}

export function EmissaoDoDocumento({ modelo, emissor, aoFechar }: Props) {
  const { alvo, campos } = modelo
  const notify = useToast()
  const { cadastros, carregando, erro } = useCadastrosDaEmissao(alvo)
  const marcaDe = useMarcaDaCarta(cadastros.empresas)
  // Starts from the model's company and each question's default answer. Every question gets a key,
  // with an empty string when it has no default.
  const { form, mudar, alterado } = useRascunho<Rascunho>(() => ({
    empresaId: modelo.empresaId ?? '',
    respostas: Object.fromEntries(campos.map(({ chave, padrao = '' }) => [chave, padrao])),
  }))
  const [marcados, marcar] = useState<ReadonlySet<string>>(new Set())
  // Does two jobs: it is the text on the button while issuing, and, when not null, the lock that
  // keeps a second click from issuing again.
  const [andamento, setAndamento] = useState<string | null>(null)
  // One request key per target, kept between attempts. It is a ref because changing it must not
  // redraw the window; the null entry serves the document about nobody.
  const chaves = useRef(new Map<string | null, string>())
  const { pertenceEmpresa } = useEmpresa()
  // O papel de uma empresa é para a gente dela, seja qual for a do cabeçalho.
  const candidatos = useMemo(
    () => candidatosDoAlvo(alvo, cadastros, modelo.empresaId ? undefined : pertenceEmpresa),
    [alvo, cadastros, modelo.empresaId, pertenceEmpresa],
  )
  // Um colega pode apagar, enquanto isso, quem já estava marcado.
  const paraQuem = useMemo(() => candidatos.filter(({ id }) => marcados.has(id)), [candidatos, marcados])
  // Converted as the user types, so `invalidos` feeds the form errors and `valores` the documents,
  // both from the same reading.
  const respondido = useMemo(() => valoresDasRespostas(campos, form.respostas), [campos, form.respostas])

  // De cada pessoa, posto ou contrato sabe-se a empresa; de um cliente, ou de ninguém, não.
  const cadaUmTemAsua = alvo === 'colaborador' || alvo === 'posto' || alvo === 'contrato'
  // With a single company there is nothing to ask: `valoresDoAlvo` falls back to it by itself.
  const escolheEmpresa = !modelo.empresaId && cadastros.empresas.length > 1
  // A false entry means no error. The `resposta:` prefix keeps a question whose key happens to be
  // `alvos` or `empresaId` from overwriting the form's own errors.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => ({
    alvos: alvo !== 'nenhum' && !paraQuem.length && 'Escolha para quem é o documento.',
    empresaId: escolheEmpresa && !cadaUmTemAsua && !form.empresaId && 'Escolha a empresa que assina.',
    ...Object.fromEntries(respondido.invalidos.map(({ chave, motivo }) => [`resposta:${chave}`, motivo])),
  }))

  function juntarEscolhidos(): Escolhido[] {
    // The empty string becomes null, meaning no choice: each target then gets the company of its
    // own records, if they tell one.
    const daEmissao = {
      empresaId: form.empresaId || null,
      emissor: emissor.nome,
      hojeISO: hoje(),
      respostas: respondido.valores,
    }
    // A document about nobody still needs one entry, with a null id, or nothing would be issued.
    const alvos = alvo === 'nenhum' ? [{ id: null, nome: '' }] : paraQuem
    return alvos.map(({ id, nome }) => ({ id, nome, ...valoresDoAlvo(modelo, id, cadastros, daEmissao) }))
  }

  // The first call creates the key and later ones return the same, until `emitir` deletes it. A
  // repeated attempt therefore sends the key of the attempt before.
  const chaveDe = (id: string | null): string => {
    const chave = chaves.current.get(id) ?? novoId()
    chaves.current.set(id, chave)
    return chave
  }

  async function emitir() {
    // `cobrarErros` is called only when nothing is in progress, and a truthy result stops the
    // issue before any question is asked.
    if (andamento !== null || cobrarErros()) return
    // Taken before the question about gaps, so what the user confirms is exactly what is issued,
    // even if the records change while the question is open.
    const escolhidos = juntarEscolhidos()
    const comLacunas = escolhidos.some(({ faltam }) => faltam.length)
    const motivo = comLacunas ? await confirmarLacunas(modelo, escolhidos) : null
    // Without gaps `motivo` is null as well, so `comLacunas` has to be tested to tell "not needed"
    // from "went back".
    if (comLacunas && !motivo) return
    // Aberta ainda no clique: depois da espera, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    // Each request carries the reason only if its own target has gaps: with two people and one
    // missing a document number, just that one records it.
    const itens = escolhidos.map(({ id, nome, valores, empresaId, faltam }) => ({
      chave: chaveDe(id),
      pedido: {
        modeloId: modelo.id,
        modeloVersao: modelo.versao,
        empresaId,
        alvo: { id, nome },
        valores,
        motivo: faltam.length ? motivo : null,
      },
    }))
    // The callback reports the position in the batch; the count shows only when there is more than
    // one.
    const { emitidos, falha, podeTerSaido } = await emitirDocumentos(modelo, itens, emissor, lugar =>
      setAndamento(itens.length > 1 ? `Emitindo ${lugar} de ${itens.length}` : 'Emitindo'),
    )
    setAndamento(null)
    // Picks the targets whose outcome is settled, relying on the issued ones being the first of
    // the list. With five targets, two issued and a failure on the third, three keys are dropped
    // if the third surely did not go out. If `podeTerSaido` is true only two are, and the third
    // keeps its key for the next attempt.
    const tentados = escolhidos.slice(0, emitidos.length + (falha && !podeTerSaido ? 1 : 0))
    for (const { id } of tentados) chaves.current.delete(id)
    // Nothing went out, so the blank window opened in advance is closed and the form stays as it
    // was, ready for another try.
    if (!emitidos.length) {
      janela?.close()
      return notify(`Não consegui emitir: ${falha}`, 'error')
    }
    const papel = papelDosEmitidos(emitidos, ({ empresaId }) => marcaDe({ empresaId: empresaId ?? '' }))
    // Uses the window opened earlier; null means the paper opens on the same screen or the window
    // could not be opened.
    const problema = abrirPapel(papel, 'o documento', janela)
    notify(fraseDaEmissao(emitidos, problema, falha), problema || falha ? 'error' : 'success')
    const feitos = new Set(emitidos.map(documento => documento.alvo.id))
    // Whoever already has a document is unmarked, so a new click after a partial failure does not
    // issue a second one for them.
    marcar(new Set([...marcados].filter(id => !feitos.has(id))))
    // A paper that did not open does not keep the form here: the documents are already issued, and
    // issuing again would duplicate them. Only a failure to issue does.
    if (!falha) aoFechar()
  }

  const quantos = alvo === 'nenhum' ? 1 : paraQuem.length
  // Follows the same conditions as the sections drawn below, and both must change together. An
  // empty list also brings up the note that there is nothing to ask.
  const secoes = [
    ...(alvo === 'nenhum' ? [] : [{ id: 'alvos', titulo: 'Para quem' }]),
    ...(campos.length ? [{ id: 'perguntas', titulo: 'Perguntas' }] : []),
    ...(escolheEmpresa ? [{ id: 'empresa', titulo: 'Empresa' }] : []),
  ]
  // Marked targets live outside the draft, so they are added to `alterada`; otherwise a window
  // with only people marked would count as untouched. The main button waits for the records to
  // load and stays off if reading them failed.
  return (
    <FormularioEmJanela
      aoFechar={aoFechar}
      alterada={alterado || marcados.size > 0}
      tipo="Emitir documento"
      titulo={modelo.nome}
      secoes={secoes}
      principal={{
        rotulo: quantos > 1 ? `Emitir ${quantos}` : 'Emitir',
        fazendo: andamento ?? '',
        gravando: andamento !== null,
        disabled: carregando || !!erro,
        aoClicar: emitir,
      }}
    >
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os cadastros')} />}
      {carregando && <Esqueleto linhas={5} />}
      {!carregando && alvo !== 'nenhum' && (
        <SecaoDoFormulario id="alvos" titulo="Para quem" descricao="Sai um documento, com o seu número, para cada um.">
          <GrupoForm label={ALVOS[alvo].rotulo} required error={erros.alvos}>
            <EscolhaDosAlvos
              alvo={alvo}
              candidatos={candidatos}
              escolhidos={marcados}
              escolher={marcar}
              quemAssina={cadastros.empresa.get(modelo.empresaId ?? '')?.nome}
            />
          </GrupoForm>
        </SecaoDoFormulario>
      )}
      {campos.length > 0 && (
        <SecaoDoFormulario id="perguntas" titulo="Perguntas" descricao="A mesma resposta vale para todos.">
          <GradeDoFormulario>
            {campos.map(campo => (
              <CampoDaPergunta
                key={campo.chave}
                campo={campo}
                valor={form.respostas[campo.chave] ?? ''}
                mudar={valor => mudar(antes => ({ ...antes, respostas: { ...antes.respostas, [campo.chave]: valor } }))}
                erro={erros[`resposta:${campo.chave}`] || undefined}
              />
            ))}
          </GradeDoFormulario>
        </SecaoDoFormulario>
      )}
      {escolheEmpresa && (
        <SecaoDoFormulario id="empresa" titulo="Empresa">
          <CampoForm
            label="Empresa que assina"
            required={!cadaUmTemAsua}
            error={erros.empresaId}
            hint="A marca e o CNPJ que saem no papel."
          >
            <Selecao
              value={form.empresaId}
              vazio={cadaUmTemAsua ? 'A de cada um' : 'Escolha'}
              opcoes={cadastros.empresas.filter(({ ativo }) => ativo !== false)}
              ordenar
              aoEscolher={empresaId => mudar(antes => ({ ...antes, empresaId: empresaId ?? '' }))}
            />
          </CampoForm>
        </SecaoDoFormulario>
      )}
      {!secoes.length && <NotaDoFormulario>Este documento não pergunta nada: é só emitir.</NotaDoFormulario>}
    </FormularioEmJanela>
  )
}
