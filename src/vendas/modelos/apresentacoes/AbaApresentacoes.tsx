/*
 * Manages the company's presentation and the presentation models: cards to open, copy, rename or
 * delete them, and the studio where one is edited. The company's presentation is the record with a
 * fixed id; while that record does not exist, the system's default stands in for it. Creating and
 * copying write nothing, they only open the studio with a null id, and the record is born at the
 * first save. Each opening of a stored presentation remembers the deck it started from, so that
 * saving can notice a colleague's change and ask before covering it.
 */
import { iguais } from '@nuvem/comum/consulta'
import { Copy, Pencil, Plus, RotateCcw, SquarePen, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { compararTexto } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { deckPadrao, lerDeck } from '../../apresentacao/deck'
import { idDaApresentacaoDaEmpresa, type ModeloDeApresentacao } from '../../apresentacao/resolverApresentacao'
import type { DadosDaProposta, DeckDaApresentacao } from '../../apresentacao/tipos'
import { EstudioDeApresentacao } from '../../estudio/EstudioDeApresentacao'
import { pedirParaSalvarPorCima } from '../pedirParaSalvarPorCima'
import { CartaoDoModeloDeApresentacao } from './CartaoDoModeloDeApresentacao'
import {
  COLECAO_DAS_APRESENTACOES,
  MAX_DESCRICAO,
  MAX_NOME,
  type ModeloNoEstudio,
  type QuemGrava,
  rotuloDoModelo,
  salvarModeloDeApresentacao,
} from './salvarModeloDeApresentacao'

const AJUDA_DO_NOME = 'É por este nome que o vendedor escolhe o modelo na proposta.'
/**
 * Also the name written with the record when the company's presentation is saved for the first
 * time.
 */
const NOME_DA_EMPRESA = 'Apresentação da empresa'

/**
 * What the open studio holds. A null id means a model that has not been saved yet.
 */
interface NoEstudio extends ModeloNoEstudio {
  /**
   * The deck the studio was opened with. Saving does not replace it; what moves forward on a save
   * is partiuDe.
   */
  deck: DeckDaApresentacao
  /** O que estava guardado ao abrir, ou ao salvar pela última vez. */
  partiuDe?: DeckDaApresentacao
}

interface Props {
  modelos: readonly ModeloDeApresentacao[]
  dados: DadosDaProposta
  /**
   * Signs the changes: renaming writes its name and uid next to the new label.
   */
  quem: QuemGrava
  /**
   * The studio is read-only without editar for something that has an id, and without criar for a
   * new model. The company's presentation has its id from the start, so editar rules it even
   * before its first save.
   */
  pode: { editar: boolean; criar: boolean; apagar: boolean }
}

export function AbaApresentacoes({ modelos, dados, quem, pode }: Props) {
  const notificar = useToast()
  const { gravar, gravando } = useGravacao({ frase: (erro, oQue) => `${oQue}: ${motivoDoErro(erro)}.` })
  const [noEstudio, setNoEstudio] = useState<NoEstudio | null>(null)
  // Undefined while the company has no presentation of its own, which is also what hides the
  // button to go back to the default.
  const daEmpresa = modelos.find(({ id }) => id === idDaApresentacaoDaEmpresa)
  // filter already returns a new array, so sorting it in place does not reorder the modelos prop.
  const outros = modelos
    .filter(({ id }) => id !== idDaApresentacaoDaEmpresa)
    .sort((a, b) => compararTexto(a.nome, b.nome))
  // The card receives the deck as it was stored. The memo keeps the same object until the
  // company's record changes; without it, deckPadrao would run at each render of the tab.
  const deckNoCartao = useMemo(() => daEmpresa?.deck ?? deckPadrao(), [daEmpresa])
  // For editing, the stored deck goes through lerDeck first, and a missing or unreadable one gives
  // way to the default. It is a function so that the reading happens at the click and not at each
  // render.
  const deckDaEmpresa = () => lerDeck(daEmpresa?.deck) ?? deckPadrao()

  // daCopia chooses both the explanation in the question and the starting deck: the company's or
  // the system's default.
  async function criar(daCopia: boolean) {
    const nome = await pedirTexto({
      titulo: 'Novo modelo de apresentação',
      tom: 'info',
      mensagem: daCopia
        ? 'O modelo nasce como cópia da apresentação da empresa e abre no estúdio para você ajustar.'
        : 'O modelo nasce com a apresentação padrão do sistema e abre no estúdio para você ajustar.',
      rotulo: 'Nome do modelo',
      ajuda: AJUDA_DO_NOME,
      placeholder: 'Ex.: Condomínio, Licitação, Indústria',
      maximo: MAX_NOME,
      umaLinha: true,
      confirmar: 'Criar e abrir no estúdio',
    })
    // Covers giving up on the question as well as an answer made only of spaces.
    if (!nome?.trim()) return
    // Ignores capitals and surrounding spaces, so " Condomínio " and "condomínio" count as the
    // same name. Accents still tell names apart.
    const igual = (outro: string) => outro.trim().toLowerCase() === nome.trim().toLowerCase()
    if (outros.some(modelo => igual(modelo.nome)))
      return notificar(`Já existe um modelo chamado "${nome.trim()}".`, 'error')
    // Goes without partiuDe, as there is no stored deck to compare with. Closing the studio
    // without saving leaves no trace of the model.
    setNoEstudio({ id: null, nome: nome.trim(), descricao: '', deck: daCopia ? deckDaEmpresa() : deckPadrao() })
  }

  async function copiar(modelo: ModeloDeApresentacao) {
    // Read before asking for the name, so nobody types one for a copy that cannot be made.
    const deck = lerDeck(modelo.deck)
    if (!deck) return notificar('Este modelo não pôde ser lido.', 'error')
    // The suggested name is cut to MAX_NOME after the suffix is added, so with a long original it
    // is the end of the suffix that goes first.
    const nome = await pedirTexto({
      titulo: `Criar um modelo a partir de "${modelo.nome}"`,
      tom: 'info',
      mensagem: 'A cópia abre no estúdio. O original não muda.',
      rotulo: 'Nome da cópia',
      ajuda: AJUDA_DO_NOME,
      inicial: `${modelo.nome} (cópia)`.slice(0, MAX_NOME),
      maximo: MAX_NOME,
      umaLinha: true,
      confirmar: 'Criar a cópia',
    })
    // The description comes along, but the id does not: saving the copy creates another record and
    // leaves the original alone.
    if (nome?.trim()) setNoEstudio({ id: null, nome: nome.trim(), descricao: modelo.descricao ?? '', deck })
  }

  // Asks for the name and then for the description, and writes once at the end. Giving up on the
  // first question cancels everything; giving up on the second still saves the new name.
  async function renomear({ id, nome, descricao = '' }: ModeloDeApresentacao) {
    const novo = await pedirTexto({
      titulo: `Renomear o modelo "${nome}"`,
      rotulo: 'Novo nome do modelo',
      ajuda: AJUDA_DO_NOME,
      inicial: nome,
      maximo: MAX_NOME,
      umaLinha: true,
      confirmar: 'Continuar',
    })
    // Giving up, a blank answer or the name it already has ends here, with nothing written.
    if (!novo?.trim() || novo.trim() === nome) return
    const paraQuando = await pedirTexto({
      titulo: `Para quando usar "${novo.trim()}"`,
      mensagem:
        'Uma frase curta que aparece para o vendedor ao escolher o modelo. Se desistir aqui, o nome novo é salvo e a descrição fica como estava.',
      rotulo: 'Para quando usar',
      placeholder: 'Ex.: propostas para condomínios residenciais',
      inicial: descricao,
      maximo: MAX_DESCRICAO,
      confirmar: 'Salvar o nome e a descrição',
      cancelar: 'Manter a descrição',
    })
    await gravar(async () => {
      // Sends only the label and who changed it, not the deck, so a rename carries no old drawing
      // with it. The ?? falls back to the previous description only when there was no answer: an
      // empty answer goes through as the new description.
      await updateItem(COLECAO_DAS_APRESENTACOES, id, {
        ...rotuloDoModelo(novo, paraQuando ?? descricao),
        atualizadoPor: quem.nome,
        porUid: quem.uid,
      })
      return 'Modelo renomeado.'
    }, 'Não consegui renomear')
  }

  async function apagar({ id, nome, descricao }: ModeloDeApresentacao) {
    const sim = await pedirConfirmacao({
      titulo: 'Apagar o modelo de apresentação?',
      tom: 'perigo',
      detalhes: [
        { rotulo: 'Modelo', valor: nome || 'Sem nome' },
        ...(descricao ? [{ rotulo: 'Para quando usar', valor: descricao }] : []),
      ],
      mensagem:
        'As propostas já enviadas guardam a apresentação do envio e não mudam.\n\nOs rascunhos que usam este modelo passam a usar a apresentação da empresa.',
      aviso: 'O modelo apagado não volta: para usá-lo de novo, será preciso montá-lo outra vez.',
      confirmar: 'Apagar o modelo',
      cancelar: 'Manter',
    })
    if (!sim) return
    await gravar(async () => {
      await deleteItem(COLECAO_DAS_APRESENTACOES, id)
      return 'Modelo apagado.'
    }, 'Não consegui apagar')
  }

  // Going back to the default means deleting the company's record; no default deck is written in
  // its place. With the record gone, daEmpresa is undefined and both the card and the studio fall
  // back to deckPadrao.
  async function voltarAPadrao() {
    // Without a record the company is already on the default.
    if (!daEmpresa) return
    const sim = await pedirConfirmacao({
      titulo: 'Voltar a apresentação da empresa à padrão?',
      tom: 'atencao',
      mensagem:
        'A apresentação da empresa volta a ser a padrão do sistema. Os modelos não mudam; propostas enviadas também não.',
      detalhes: daEmpresa.atualizadoPor
        ? [{ rotulo: 'Última alteração por', valor: daEmpresa.atualizadoPor }]
        : undefined,
      aviso: 'O desenho atual da empresa é descartado e não volta.',
      confirmar: 'Voltar à padrão',
      cancelar: 'Manter a atual',
    })
    // The question comes before the deletion because the company's drawing is not kept anywhere by
    // this function.
    if (!sim) return
    await gravar(async () => {
      await deleteItem(COLECAO_DAS_APRESENTACOES, idDaApresentacaoDaEmpresa)
      return 'A empresa voltou a usar a apresentação padrão do sistema.'
    }, 'Não consegui')
  }

  // Called by the studio with the deck to save. Returns the sentence that reports the save, or
  // null when the user chose not to cover a colleague's change. A failure in
  // salvarModeloDeApresentacao is not caught here and reaches the studio as a rejected promise.
  async function salvar(aberto: NoEstudio, deck: DeckDaApresentacao): Promise<string | null> {
    // Looks at the list as it is now, not as it was when the studio opened. A null id finds
    // nothing, so a new model skips the comparison.
    const guardado = modelos.find(({ id }) => id === aberto.id)
    // Opened with deck A while a colleague saved B: the stored B differs from partiuDe A, and the
    // question appears. If the stored deck is still A, the save goes straight on. When the company
    // had no record at opening, partiuDe is undefined, so one created in the meantime also raises
    // the question.
    if (guardado && !iguais(guardado.deck, aberto.partiuDe)) {
      const sim = await pedirParaSalvarPorCima({
        titulo: `"${aberto.nome}" mudou enquanto você editava`,
        fez: 'salvou esta apresentação',
        guardado,
      })
      // The studio's state is left as it was, so the edit can go on and the next save compares
      // again.
      if (!sim) return null
    }
    // O nome e a descrição não se mudam no estúdio: ficam os de agora, que um colega pode ter trocado.
    const { nome, descricao = '' } = guardado ?? aberto
    // The last argument says whether the record exists at this moment, which the id alone cannot
    // tell: the company's presentation has an id before its first save, and a model deleted during
    // the edit still carries its own.
    const salvo = await salvarModeloDeApresentacao({ id: aberto.id, nome, descricao }, deck, quem, Boolean(guardado))
    // The id turns a new model into a stored one, so a second save goes to the same record instead
    // of creating another. partiuDe moves to the deck just saved, otherwise the user's own save
    // would look like a colleague's change. If the studio was closed meanwhile, atual is null and
    // stays null, so it does not open again.
    setNoEstudio(atual => atual && { ...atual, nome, descricao, id: salvo.id, partiuDe: salvo.deck })
    return salvo.id === idDaApresentacaoDaEmpresa
      ? 'Apresentação da empresa salva — já vale para as propostas novas.'
      : `Modelo "${aberto.nome}" salvo — já aparece para escolher na proposta.`
  }

  // The studio gets the deck read by lerDeck, or the default if it cannot be read, while partiuDe
  // keeps the stored one untouched. The comparison in salvar is made against the stored form, and
  // using the read deck there could report a change that nobody made.
  const abrir = ({ id, nome, descricao = '', deck }: ModeloDeApresentacao) =>
    setNoEstudio({ id, nome, descricao, deck: lerDeck(deck) ?? deckPadrao(), partiuDe: deck })

  return (
    <>
      <ul className="flex flex-wrap gap-4">
        <CartaoDoModeloDeApresentacao
          emUso
          titulo={NOME_DA_EMPRESA}
          subtitulo={
            daEmpresa
              ? `A de toda proposta que não escolhe um modelo.${daEmpresa.atualizadoPor ? ` Mudada por ${daEmpresa.atualizadoPor}.` : ''}`
              : 'A padrão do sistema, com a sua marca. Abra para fazer a da empresa.'
          }
          deck={deckNoCartao}
          dados={dados}
          acoes={
            <>
              <Botao
                variante="escritorio"
                icone={<SquarePen aria-hidden size={14} />}
                onClick={() =>
                  setNoEstudio({
                    id: idDaApresentacaoDaEmpresa,
                    nome: NOME_DA_EMPRESA,
                    descricao: '',
                    deck: deckDaEmpresa(),
                    partiuDe: daEmpresa?.deck,
                  })
                }
              >
                {pode.editar ? 'Abrir no estúdio' : 'Ver'}
              </Botao>
              {daEmpresa && pode.apagar && (
                <Botao
                  variante="escritorio"
                  disabled={gravando}
                  icone={<RotateCcw aria-hidden size={14} />}
                  onClick={() => void voltarAPadrao()}
                >
                  Voltar à padrão
                </Botao>
              )}
            </>
          }
        />
        {outros.map(modelo => (
          <CartaoDoModeloDeApresentacao
            key={modelo.id}
            titulo={modelo.nome || 'Sem nome'}
            subtitulo={modelo.descricao}
            deck={modelo.deck}
            dados={dados}
            acoes={
              <>
                <Botao
                  variante="escritorio"
                  icone={<SquarePen aria-hidden size={14} />}
                  aria-label={`Abrir no estúdio: ${modelo.nome}`}
                  onClick={() => abrir(modelo)}
                >
                  {pode.editar ? 'Abrir no estúdio' : 'Ver'}
                </Botao>
                <span className="flex-1" />
                {pode.criar && (
                  <BotaoIcone title={`Copiar: ${modelo.nome}`} onClick={() => void copiar(modelo)}>
                    <Copy aria-hidden size={16} />
                  </BotaoIcone>
                )}
                {pode.editar && (
                  <BotaoIcone
                    title={`Renomear: ${modelo.nome}`}
                    disabled={gravando}
                    onClick={() => void renomear(modelo)}
                  >
                    <Pencil aria-hidden size={16} />
                  </BotaoIcone>
                )}
                {pode.apagar && (
                  <BotaoIcone title={`Apagar: ${modelo.nome}`} disabled={gravando} onClick={() => void apagar(modelo)}>
                    <Trash2 aria-hidden size={16} />
                  </BotaoIcone>
                )}
              </>
            }
          />
        ))}
      </ul>
      {pode.criar && (
        <div className="flex flex-wrap gap-2">
          <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={() => void criar(true)}>
            Novo modelo, cópia da empresa
          </Botao>
          <Botao variante="secundario" icone={<Plus aria-hidden size={16} />} onClick={() => void criar(false)}>
            Novo modelo, do padrão do sistema
          </Botao>
        </div>
      )}
      {noEstudio && (
        <EstudioDeApresentacao
          deck={noEstudio.deck}
          nome={noEstudio.nome}
          dados={dados}
          soLe={noEstudio.id ? !pode.editar : !pode.criar}
          aoSalvar={deck => salvar(noEstudio, deck)}
          aoFechar={() => setNoEstudio(null)}
        />
      )}
    </>
  )
}
