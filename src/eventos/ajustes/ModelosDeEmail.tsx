/*
 * Manages the e-mail models of each type: which one is in use, which one is open, and the unsaved
 * edit on top of it. What the form shows is edicao when there is one and the open model otherwise,
 * so clearing edicao returns the form to stored content. Moving to another model or type first
 * passes through largarEdicao. The writes go to the eventos_modelos document and clear the edit
 * only after succeeding; choosing the model in use leaves the edit alone.
 */
import { Star, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { useDoc } from '@/data/leituras/ganchos'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { modelosDeEmail, type TextosDoEmail, type TipoDeEmailDoEvento } from '../textos/modelosDeEmail'
import {
  type BibliotecasDosEventos,
  emailEmUso,
  idDeModelo,
  type ModeloDeEmailDoEvento,
  modelosDoTipo,
  nomeJaUsado,
} from './bibliotecas'
import { CampoComLugares } from './CampoComLugares'
import { useGravarConfig } from './useGravarConfig'

/**
 * lugares lists the placeholders offered for a type, and the same list serves subject, text and
 * farewell. For example, numero is accepted for fatura and flagged as unknown in the other types.
 */
const TIPOS: readonly { id: TipoDeEmailDoEvento; nome: string; lugares: readonly string[] }[] = [
  { id: 'fatura', nome: 'Fatura', lugares: ['empresa', 'numero', 'casa', 'data', 'evento', 'pessoas'] },
  {
    id: 'conviteEvento',
    nome: 'Convite de trabalho',
    lugares: ['empresa', 'evento', 'data', 'nome', 'descricao', 'horario', 'apresentacao', 'endereco', 'link'],
  },
  { id: 'cadastroPrestador', nome: 'Cadastro concluído', lugares: ['empresa', 'nome'] },
  {
    id: 'termoAssinado',
    nome: 'Termo assinado',
    lugares: ['empresa', 'evento', 'data', 'casa', 'assinante', 'pessoas'],
  },
  {
    id: 'relatorioNoite',
    nome: 'Relatório da noite',
    lugares: ['empresa', 'evento', 'data', 'casa', 'pessoas', 'ocorrencias'],
  },
]

/**
 * Field key, label and number of rows. The key indexes both the form and the default texts of the
 * type, so it must exist in both.
 */
const PARTES: readonly [keyof TextosDoEmail, string, number][] = [
  ['assunto', 'Assunto', 1],
  ['corpo', 'Texto', 8],
  ['despedida', 'Despedida', 4],
]

type Edicao = Pick<ModeloDeEmailDoEvento, 'id' | 'nome' | 'assunto' | 'corpo' | 'despedida'>

export function ModelosDeEmail() {
  const { data } = useDoc('config', 'eventos_modelos')
  const guardadas = (data as BibliotecasDosEventos | null) ?? {}
  const { salvar, gravando, podeMudar } = useGravarConfig('eventos_modelos')
  const notify = useToast()
  const [tipo, setTipo] = useState<TipoDeEmailDoEvento>('fatura')
  // null means nothing is being edited. Any change makes it an object, and it counts as unsaved
  // even if the text is typed back to what it was.
  const [edicao, setEdicao] = useState<Edicao | null>(null)
  usePerguntaAoSair({ alterada: edicao !== null, salvando: gravando })

  const modelos = modelosDoTipo(guardadas, tipo)
  const emUso = emailEmUso(guardadas, tipo)
  const [abertoId, setAbertoId] = useState<string | null>(null)
  // With no explicit choice the model in use is opened. An id that is not in the list, such as one
  // just created and not read back yet, falls back to the first model, which relies on
  // modelosDoTipo returning at least one.
  const aberto = modelos.find(m => m.id === (abertoId ?? emUso.id)) ?? modelos[0]!
  const form = edicao ?? aberto
  const { lugares } = TIPOS.find(t => t.id === tipo)!
  const { emails = [], emailEmUso: escolhas = {} } = guardadas
  // The first change copies the open model into a full edit, and later ones build on that edit.
  // The id comes from aberto, so the edit stays tied to the model it started from.
  const mudar = (mudanca: Partial<Edicao>) =>
    setEdicao({
      id: aberto.id,
      nome: form.nome,
      assunto: form.assunto,
      corpo: form.corpo,
      despedida: form.despedida,
      ...mudanca,
    })

  // Resolves to true when the caller may go on: there was no edit, or the user agreed to lose it.
  // On a refusal the edit stays and the caller must stop.
  async function largarEdicao(): Promise<boolean> {
    if (!edicao) return true
    const sim = await confirmarSaidaSemSalvar()
    if (sim) setEdicao(null)
    return sim
  }
  async function abrir(id: string) {
    if (await largarEdicao()) setAbertoId(id)
  }
  async function trocarTipo(novo: TipoDeEmailDoEvento) {
    // The edit has to go before the type changes; form prefers edicao, so the old texts would
    // otherwise appear under the new type. Clearing abertoId then opens the model in use for that
    // type.
    if (!(await largarEdicao())) return
    setTipo(novo)
    setAbertoId(null)
  }

  async function criar() {
    const nome = form.nome.trim()
    // A new model starts from what the form shows, so the name must differ from that of the open
    // one. With no edit the names are equal and creation stops here.
    if (!nome || nome === aberto.nome) return notify('Dê um nome ao modelo (ex.: "Cobrança mais formal").', 'error')
    if (nomeJaUsado(modelos, nome)) return notify('Já existe um modelo com esse nome neste e-mail.', 'error')
    const { assunto, corpo, despedida } = form
    const novo: ModeloDeEmailDoEvento = {
      id: idDeModelo('e'),
      nome,
      tipo,
      assunto,
      corpo,
      despedida,
      criadoEm: agoraEmISO(),
    }
    const feito = `Modelo "${nome}" criado. Toque na estrela para passar a usá-lo.`
    // emails holds the models of all types, so the new one is added to that list and not to
    // modelos, which covers just the current type.
    if (!(await salvar({ emails }, { emails: [...emails, novo] }, feito, 'criar o modelo'))) return
    setEdicao(null)
    setAbertoId(novo.id)
  }
  async function guardar() {
    if (aberto.fixo) return notify('O Modelo 1 é a referência de fábrica — crie um modelo novo a partir dele.', 'error')
    // A blank name keeps the current one instead of blocking the save.
    const nome = form.nome.trim() || aberto.nome
    // The model's own id is passed along so that saving it under its present name is not taken for
    // a duplicate.
    if (nomeJaUsado(modelos, nome, aberto.id)) return notify('Já existe um modelo com esse nome neste e-mail.', 'error')
    const { assunto, corpo, despedida } = form
    // Replaces the edited fields and keeps the rest, such as tipo and criadoEm.
    const lista = emails.map(m => (m.id === aberto.id ? { ...m, nome, assunto, corpo, despedida } : m))
    if (await salvar({ emails }, { emails: lista }, `Modelo "${nome}" salvo.`)) setEdicao(null)
  }
  // The choice is stored per type, and the spread keeps the choices of the other types. A fixed
  // model's own id is not what gets stored for it.
  const usar = (modelo: ModeloDeEmailDoEvento) =>
    salvar(
      { emailEmUso: escolhas },
      { emailEmUso: { ...escolhas, [tipo]: modelo.fixo ? '' : modelo.id } },
      `O e-mail passa a sair pelo modelo "${modelo.nome}".`,
    )
  async function excluir(modelo: ModeloDeEmailDoEvento) {
    const estaEmUso = emUso.id === modelo.id
    const sim = await pedirConfirmacao({
      titulo: 'Excluir o modelo de e-mail?',
      tom: 'perigo',
      mensagem: estaEmUso
        ? 'Este é o modelo em uso: ao excluir, o e-mail volta a sair pelo modelo padrão.'
        : 'O modelo sai da biblioteca.',
      detalhes: [{ rotulo: 'Modelo', valor: modelo.nome }],
      confirmar: 'Excluir o modelo',
      cancelar: 'Manter',
    })
    if (!sim) return
    // The list and the choice go in one save, so the choice is not left pointing at a model that
    // has gone. Deleting a model that is not in use leaves the choices as they were.
    const depois = {
      emails: emails.filter(m => m.id !== modelo.id),
      emailEmUso: estaEmUso ? { ...escolhas, [tipo]: '' } : escolhas,
    }
    // After a failed write the edit and the open model stay as they were.
    if (!(await salvar({ emails, emailEmUso: escolhas }, depois, `Modelo "${modelo.nome}" excluído.`, 'excluir')))
      return
    setEdicao(null)
    setAbertoId('fabrica')
  }

  // "Salvar modelo" is enabled only while there is an edit, and fixed models have no delete
  // button. The default passed to each field is the standard text of the type, so restoring it
  // brings back that text and not the last saved version of the open model.
  return (
    <fieldset disabled={!podeMudar} className="flex min-w-0 flex-col gap-4">
      <SecaoDaPagina className="flex flex-col gap-4">
        <CampoForm label="Qual e-mail" className="max-w-sm" data-sem-aviso>
          <Selecao value={tipo} opcoes={TIPOS} aoEscolher={novo => void trocarTipo(novo)} />
        </CampoForm>
        <ul className="flex flex-col gap-1">
          {modelos.map(modelo => (
            <li key={modelo.id} className="flex items-center gap-1">
              <BotaoIcone
                title={emUso.id === modelo.id ? `${modelo.nome} está em uso` : `Usar ${modelo.nome}`}
                aria-pressed={emUso.id === modelo.id}
                disabled={gravando}
                onClick={() => void usar(modelo)}
              >
                <Star
                  aria-hidden
                  size={16}
                  className={juntarClasses(emUso.id === modelo.id && 'fill-amber-400 text-amber-500')}
                />
              </BotaoIcone>
              <button
                type="button"
                aria-current={modelo.id === aberto.id ? 'true' : undefined}
                onClick={() => void abrir(modelo.id)}
                className={juntarClasses(
                  'alvo min-w-0 flex-1 truncate rounded-md px-2 text-left text-sm hover:bg-slate-100',
                  modelo.id === aberto.id && 'bg-marca-50 font-medium text-marca-800',
                )}
              >
                {modelo.nome}
              </button>
              {!modelo.fixo && (
                <BotaoIcone title={`Excluir ${modelo.nome}`} disabled={gravando} onClick={() => void excluir(modelo)}>
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              )}
            </li>
          ))}
        </ul>
      </SecaoDaPagina>
      <SecaoDaPagina className="flex flex-col gap-4">
        <CampoForm label="Nome do modelo" className="max-w-sm">
          <CampoTexto maxLength={80} value={form.nome} aoMudar={nome => mudar({ nome })} />
        </CampoForm>
        {PARTES.map(([parte, rotulo, linhas]) => (
          <CampoComLugares
            key={parte}
            rotulo={rotulo}
            linhas={linhas}
            lugares={lugares}
            valor={form[parte]}
            padrao={modelosDeEmail[tipo][parte]}
            aoMudar={texto => mudar({ [parte]: texto })}
          />
        ))}
        <div className="flex flex-wrap justify-end gap-2">
          <Botao variante="secundario" disabled={gravando} onClick={() => void criar()}>
            Criar modelo novo
          </Botao>
          <Botao disabled={gravando || !edicao} onClick={() => void guardar()}>
            Salvar modelo
          </Botao>
        </div>
      </SecaoDaPagina>
    </fieldset>
  )
}
