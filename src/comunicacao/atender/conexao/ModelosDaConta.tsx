/*
 * Lists the message templates of an organisation's account and can ask for the missing ones to be
 * created. The raw templates pass through `lerModelo`, are sorted by name and go to the table. The
 * counter `vez` is part of the reading key, so raising it is how both the retry button and the
 * creation step cause a new read.
 */
import { useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { compararTexto } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { rotuloDoStatusDoModelo } from '../../conversas/rotulos'
import { modelosDoWhatsApp } from '../chamadas'
import { lerModelo, type ModeloDeMensagem, rotuloDaCategoria } from '../modelos'
import { criarModelosFaltantes } from './acoesDaConexao'

/**
 * Keys are in capitals because `lerModelo` upper-cases the status. Other statuses get the
 * `atencao` tone, so an unfamiliar one stands out instead of passing for approved.
 */
const TONS: Readonly<Record<string, Tom>> = { APPROVED: 'ok', PENDING: 'aCaminho', REJECTED: 'grave' }

const COLUNAS: Coluna<ModeloDeMensagem>[] = [
  {
    key: 'nome',
    header: 'Modelo',
    cede: { peso: 2, minimoPx: 220 },
    // The body goes under the name, letting people recognise a template by its text.
    render: ({ nome, corpo }) => <ComApoio apoio={[corpo]}>{nome}</ComApoio>,
  },
  { key: 'categoria', header: 'Categoria', render: ({ categoria }) => rotuloDaCategoria(categoria) },
  { key: 'idioma', header: 'Idioma', render: ({ idioma }) => idioma },
  {
    key: 'status',
    header: 'Situação',
    // Tone and label are looked up separately; a new status may need an entry in both places.
    render: ({ status }) => <Selo tom={TONS[status] ?? 'atencao'}>{rotuloDoStatusDoModelo(status)}</Selo>,
  },
]

/** Os textos que a plataforma aprova de antemão, e que chegam também a quem não escreveu há pouco. */
export function ModelosDaConta({ orgId }: { orgId: string }) {
  const notificar = useToast()
  const [vez, setVez] = useState(0)
  // The organisation is in the key too, so `org1/0` and `org2/0` are distinct reads and one
  // account's list does not stand for another's.
  const { atual } = useLeitura(`${orgId}/${vez}`, async () =>
    (await modelosDoWhatsApp({ orgId, acao: 'listar' })).modelos
      .map(lerModelo)
      .sort((a, b) => compararTexto(a.nome, b.nome)),
  )
  const { gravar, gravando } = useGravacao()

  // Refusals come back as a value, not as an exception, so this function has to tell them apart
  // itself: the sentence goes out as an error toast and an empty string is returned in place of a
  // success message.
  const criar = () =>
    gravar(async () => {
      const { frase, falhou } = await criarModelosFaltantes(orgId)
      // Runs before the failure check because a partly refused batch may still have created some
      // templates, and the table should show them.
      setVez(n => n + 1)
      if (!falhou) return frase
      notificar(frase, 'error')
      return ''
    }, 'criar os modelos')

  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Fora das 24 horas seguintes à última mensagem do contato, só um destes chega a ele."
        acoes={
          <Botao variante="secundario" disabled={gravando} onClick={criar}>
            {gravando ? 'Criando…' : 'Criar os que faltam'}
          </Botao>
        }
      >
        Modelos de mensagem
      </CabecalhoDoCartao>
      {atual?.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(atual.erro, 'ler os modelos')} aoTentar={() => setVez(vez + 1)} />
      ) : !atual ? (
        <Esqueleto linhas={4} altura="h-10" />
      ) : (
        <DataTable
          columns={COLUNAS}
          data={atual.valor ?? []}
          getRowId={({ nome, idioma }) => `${nome}/${idioma}`}
          emptyMessage="Nenhum modelo na conta. Crie os que faltam: a Meta os analisa em alguns minutos."
        />
      )}
    </SecaoDaPagina>
  )
}
