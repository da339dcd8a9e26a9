/*
 * Lets the user mark existing labels and, with permission to insert, create one that is marked
 * straight away. The marked ids live in the parent, which gets the whole new list through aoMudar;
 * the name, colour, progress and error of the label being created are local. The button and the
 * Enter key both lead to criar, which looks for a label of the same name before writing a new one
 * and passes the id on to escolher.
 */
import { Plus } from 'lucide-react'
import { useId, useState } from 'react'
import { addItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { normalizarTexto } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { MAXIMO_DE_ETIQUETAS } from '../envelope/constantes'
import { CORES_DA_ETIQUETA, NOME_CURTO, NOME_DA_ETIQUETA, nomeDaEtiqueta } from '../organizar/etiquetas'
import { MarcadorDeEtiquetas } from '../organizar/MarcadorDeEtiquetas'
import type { CorDaEtiqueta } from '../tipos'

interface Props {
  /** Os ids das escolhidas. */
  valor: readonly string[]
  aoMudar: (ids: string[]) => void
}

export function EscolhaDeEtiquetas({ valor, aoMudar }: Props) {
  const titulo = useId()
  const { ator } = useAuth()
  // Without this permission the creation fields are not rendered, but existing labels can still be
  // marked.
  const podeCriar = !!ator && atorPode(ator, 'inserir')
  const { data: etiquetas, carregando, erro: erroAoLer } = useCollection('assinaturas_etiquetas')
  // An empty list means that there are no labels only once the reading has ended without an error.
  const lidas = !carregando && !erroAoLer
  const [nome, setNome] = useState('')
  const [cor, setCor] = useState<CorDaEtiqueta>('azul')
  const [criando, setCriando] = useState(false)
  const [erro, setErro] = useState('')

  const escolher = (id: string) => {
    // At the limit, or with the id already marked, nothing changes: a label just created then
    // stays saved but unmarked.
    if (valor.length < MAXIMO_DE_ETIQUETAS && !valor.includes(id)) aoMudar([...valor, id])
  }

  async function criar() {
    const limpo = nomeDaEtiqueta(nome)
    // Sem as que já existem, a de nome igual nasceria em dobro.
    if (!limpo || criando || !lidas) return
    setErro('')
    // Measured on the cleaned name, so spaces do not help to reach the minimum.
    if (limpo.length < NOME_DA_ETIQUETA.minimo) {
      setErro(NOME_CURTO)
      return
    }
    // Case and accents do not count here: "ADMISSAO 2026" finds "Admissão 2026", and its id is
    // used instead of writing a second label.
    const igual = etiquetas.find(etiqueta => normalizarTexto(etiqueta.nome).trim() === normalizarTexto(limpo))
    // While this is on, the check at the top drops a repeated Enter, which the disabled button
    // alone would not stop.
    setCriando(true)
    try {
      escolher(igual?.id ?? (await addItem('assinaturas_etiquetas', { nome: limpo, cor })))
      // Cleared only after success, so a failed write leaves the typed name there for another try.
      setNome('')
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'criar a etiqueta'))
    } finally {
      // Runs on failure too; otherwise the button would stay disabled.
      setCriando(false)
    }
  }

  return (
    <section aria-labelledby={titulo} className="flex min-w-0 flex-col gap-2">
      <p id={titulo} className="text-sm font-medium text-slate-700">
        Etiquetas <span className="font-normal text-slate-600">(até {MAXIMO_DE_ETIQUETAS})</span>
      </p>
      {erroAoLer && (
        <Aviso gravidade="impede" papel="alert">
          Não consegui ler as etiquetas: {mensagemDeErro(erroAoLer, 'ler as etiquetas')}
        </Aviso>
      )}
      {etiquetas.length > 0 && (
        <MarcadorDeEtiquetas todas={etiquetas} marcadas={valor} aoMudar={aoMudar} maximo={MAXIMO_DE_ETIQUETAS} />
      )}
      <div className="flex flex-wrap items-center gap-2">
        {lidas && !etiquetas.length && (
          <p className="text-sm text-slate-600">
            {podeCriar ? 'Nenhuma etiqueta ainda — crie a primeira ao lado.' : 'Nenhuma etiqueta ainda.'}
          </p>
        )}
        {podeCriar && (
          <>
            <CampoTexto
              aria-label="Nova etiqueta"
              placeholder="Nova etiqueta"
              maxLength={NOME_DA_ETIQUETA.maximo}
              className="max-w-56"
              value={nome}
              aoMudar={setNome}
              onKeyDown={evento => {
                if (evento.key !== 'Enter') return
                // Enter in a text field would otherwise submit a form around it.
                evento.preventDefault()
                // The promise can be dropped because criar shows a failed write itself.
                void criar()
              }}
            />
            <Selecao
              aria-label="Cor da etiqueta"
              className="max-w-36"
              opcoes={CORES_DA_ETIQUETA}
              value={cor}
              aoEscolher={escolhida => setCor(escolhida as CorDaEtiqueta)}
            />
            <Botao
              variante="secundario"
              icone={<Plus aria-hidden size={16} />}
              disabled={criando || !nome.trim() || !lidas}
              onClick={criar}
            >
              {criando ? 'Criando…' : 'Criar'}
            </Botao>
          </>
        )}
      </div>
      {erro && (
        <p role="alert" className="text-xs text-red-700">
          {erro}
        </p>
      )}
    </section>
  )
}
