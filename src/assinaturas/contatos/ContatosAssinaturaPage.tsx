/*
 * Presents the address book of people who receive documents, in three tabs: the contact list, the
 * groups and the spreadsheet import. The page reads contacts and groups once and hands the same
 * data to the tabs and to the contact form, so the loading and failure flags are worked out in one
 * place. Editing is page state, because the header button and the list rows open the same form.
 * Deleting belongs to the list, which keeps the contact awaiting confirmation.
 */
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCpf } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { comoContagem } from '@/data/ui/avisos/Dito'
import { Selo } from '@/data/ui/avisos/Selo'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { CampoDeFiltro } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useFiltrosDaTela, useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { ContatoDeAssinatura, GrupoDeContatos } from '../tipos'
import { celularParaLer } from './celularParaLer'
import { buscarContatos, membrosDoGrupo } from './contato'
import { FormularioDoContato } from './FormularioDoContato'
import { GruposDaAgenda } from './GruposDaAgenda'
import { ImportarPlanilha } from './ImportarPlanilha'
import { JanelaDeApagar } from './JanelaDeApagar'

/** Com mais grupos do que isto, a lista abre com busca. */
const GRUPOS_SEM_BUSCA = 8

/**
 * Missing parts are filtered out before joining, so no stray separators appear. The cpf is tested
 * before its label is added; otherwise a contact without one would show a bare "CPF".
 */
const detalhesDe = ({ email, celular, cpf, cargo, empresa }: ContatoDeAssinatura): string =>
  [email, celularParaLer(celular), cpf && `CPF ${formatarCpf(cpf)}`, cargo, empresa].filter(Boolean).join(' · ')

interface PropsDaAgenda {
  contatos: readonly ContatoDeAssinatura[]
  grupos: readonly GrupoDeContatos[]
  /**
   * Only reports which contact was chosen; the page opens the form.
   */
  aoEditar: (contato: ContatoDeAssinatura) => void
}

/**
 * Narrows the contacts in two steps, by search text and then by group, and keeps both choices in
 * the screen's filters rather than in local state.
 */
function Agenda({ contatos, grupos, aoEditar }: PropsDaAgenda) {
  const [{ busca, grupo }, filtrar] = useFiltrosDaTela({ busca: '', grupo: '' })
  // The contact awaiting confirmation; null keeps the dialog closed. Holding the whole contact
  // lets the dialog show its name as well as use its id.
  const [aApagar, setAApagar] = useState<ContatoDeAssinatura | null>(null)
  // Contacts store group ids, so this map gives each row its labels without searching the group
  // list again for every id.
  const nomes = useMemo(() => new Map(grupos.map(({ id, nome }) => [id, nome])), [grupos])
  const achados = useMemo(() => buscarContatos(contatos, busca), [contatos, busca])
  // Both filters apply together: if the search finds 5 contacts and 2 of them are in the chosen
  // group, 2 are shown. An empty grupo means no group filter.
  const visiveis = grupo ? membrosDoGrupo(achados, grupo) : achados
  return (
    <div className="flex flex-col gap-3">
      <div data-sem-aviso className="flex flex-wrap items-end gap-3">
        <CaixaDeBusca
          valor={busca}
          aoMudar={nova => filtrar({ busca: nova })}
          placeholder="Buscar por nome, e-mail, empresa, celular ou CPF"
          className="sm:max-w-lg"
        />
        {grupos.length > 0 && (
          <CampoDeFiltro nome="Grupo">
            <SelecaoComBusca
              ordenar
              buscar={grupos.length > GRUPOS_SEM_BUSCA}
              vazio="Todos os grupos"
              value={grupo}
              opcoes={grupos}
              aoEscolher={novo => filtrar({ grupo: novo })}
            />
          </CampoDeFiltro>
        )}
      </div>
      <Painel>
        {visiveis.length ? (
          <ListaLonga
            itens={visiveis}
            idDe={({ id }) => id}
            className="divide-y divide-slate-200 border-b border-slate-200 last:border-b-0"
          >
            {contato => (
              <div className="flex items-center gap-2 px-4 py-2.5">
                <div className="min-w-0 flex-1">
                  <p className="font-medium text-slate-900">{contato.nome}</p>
                  <p className="text-sm break-words text-slate-600">{detalhesDe(contato)}</p>
                  <p className="flex flex-wrap gap-1 empty:hidden">
                    {contato.grupos.map(id => {
                      // An id with no match in the loaded groups gives undefined and draws no
                      // badge. A contact with no badges leaves the paragraph empty, and its
                      // empty:hidden class then removes it from the layout.
                      const nome = nomes.get(id)
                      return (
                        nome && (
                          <Selo key={id} semPonto>
                            {nome}
                          </Selo>
                        )
                      )
                    })}
                  </p>
                </div>
                <BotaoIcone title="Editar" aria-label={`Editar ${contato.nome}`} onClick={() => aoEditar(contato)}>
                  <Pencil aria-hidden size={16} />
                </BotaoIcone>
                <BotaoIcone title="Apagar" aria-label={`Apagar ${contato.nome}`} onClick={() => setAApagar(contato)}>
                  <Trash2 aria-hidden size={16} />
                </BotaoIcone>
              </div>
            )}
          </ListaLonga>
        ) : (
          <MensagemVazia
            aoLimpar={busca ? () => filtrar({ busca: '' }) : undefined}
            message={
              contatos.length
                ? 'Ninguém com essa busca.'
                : 'A agenda está vazia. Cadastre um contato ou importe uma planilha (aba “Importar planilha”).'
            }
          />
        )}
      </Painel>
      <p {...comoContagem()} className="text-sm text-slate-600">
        {`${visiveis.length} de ${contatos.length} ${contatos.length === 1 ? 'contato' : 'contatos'}`}
      </p>
      {aApagar && (
        <JanelaDeApagar
          titulo="Apagar contato"
          oQueSeFaz="apagar o contato"
          apagar={async () => {
            // Only the address book entry is deleted. A failure is not caught here: it rejects the
            // promise given to JanelaDeApagar, and the success text is not returned.
            await deleteItem('assinaturas_contatos', aApagar.id)
            return 'Contato apagado.'
          }}
          aoFechar={() => setAApagar(null)}
        >
          {`Apagar “${aApagar.nome}” da agenda? Os documentos que já foram para ele NÃO mudam — o registro de cada um guarda o contato usado.`}
        </JanelaDeApagar>
      )}
    </div>
  )
}

/**
 * These names are also the keys of ROTULOS and the values tested when the tabs are drawn, so a new
 * tab has to be added in all three places.
 */
const ABAS = ['agenda', 'grupos', 'importar'] as const

/**
 * Holds what the tabs share: the two collections, the current tab and the contact being edited.
 * While either collection loads, a skeleton replaces the tab content, so no tab ever starts from
 * half the data.
 */
export function ContatosAssinaturaPage() {
  const contatos = useCollection('assinaturas_contatos')
  const grupos = useCollection('assinaturas_grupos')
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  // Three cases: null keeps the form closed, 'novo' opens it blank, and a contact opens it for
  // editing. The form takes null for a new contact, so 'novo' is translated when it is passed on.
  const [editado, setEditado] = useState<ContatoDeAssinatura | 'novo' | null>(null)
  // One failed read is enough, and the contacts' error is shown first if both fail. The agenda and
  // groups tabs still draw whatever data there is, but importing and adding a contact are
  // withheld.
  const falha = contatos.erro ?? grupos.erro
  const lendo = contatos.carregando || grupos.carregando
  // Sem a agenda inteira, quem já está nela entraria outra vez.
  const semAgenda = lendo || !!falha
  // Spread into both the agenda and the groups tab, so the two work from the same lists.
  const daAgenda = { contatos: contatos.data, grupos: grupos.data }
  // Leaves the count out until both collections are read, since a "(0)" would pass for an empty
  // agenda. With 12 contacts read the label is "Agenda (12)"; while loading or after a failure it
  // is just "Agenda".
  const quantos = (lidos: readonly unknown[]) => (semAgenda ? '' : ` (${lidos.length})`)
  const ROTULOS = {
    agenda: `Agenda${quantos(contatos.data)}`,
    grupos: `Grupos${quantos(grupos.data)}`,
    importar: 'Importar planilha',
  }
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Contatos e grupos"
        subtitulo="Quem recebe documento e não é colaborador: clientes, fornecedores, testemunhas. No envio, escolha da agenda ou o grupo inteiro."
        acoes={
          <Botao icone={<Plus aria-hidden size={16} />} disabled={semAgenda} onClick={() => setEditado('novo')}>
            Novo contato
          </Botao>
        }
      />
      <Segmentos rotulo="Contatos e grupos" valor={aba} opcoes={ROTULOS} aoMudar={setAba} />
      {falha && (
        <Aviso gravidade="impede" papel="alert">
          {`Não consegui ler a agenda: ${mensagemDeErro(falha, 'ler os contatos')}`}
        </Aviso>
      )}
      {lendo ? (
        <Esqueleto linhas={4} altura="h-14" />
      ) : (
        <>
          {aba === 'agenda' && <Agenda {...daAgenda} aoEditar={setEditado} />}
          {aba === 'grupos' && <GruposDaAgenda {...daAgenda} />}
          {aba === 'importar' && !falha && (
            <ImportarPlanilha agenda={contatos.data} grupos={grupos.data} aoTerminar={() => setAba('agenda')} />
          )}
        </>
      )}
      {editado && (
        <FormularioDoContato
          contato={editado === 'novo' ? null : editado}
          agenda={contatos.data}
          grupos={grupos.data}
          aoFechar={() => setEditado(null)}
        />
      )}
    </Pagina>
  )
}
