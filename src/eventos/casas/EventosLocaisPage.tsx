import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto, juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { LocalDeEvento } from '../tipos'
import { JanelaDaCasa } from './JanelaDaCasa'
import { useNoitesPor } from './useNoites'

export function EventosLocaisPage() {
  const { ator } = useAuth()
  const { data: casas, loading, error } = useCollection('eventos_locais')
  const { data: clientes } = useCollection('eventos_clientes')
  const noites = useNoitesPor('localId')
  const { gravar, gravando } = useGravacao()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  /** O id da casa aberta, ou "nova". */
  const [aberta, setAberta] = useState<string | null>(null)

  const emOrdem = useMemo(
    () =>
      casas.toSorted(
        (a, b) => Number(a.status === 'Inativo') - Number(b.status === 'Inativo') || compararTexto(a.nome, b.nome),
      ),
    [casas],
  )
  const achadas = emOrdem.filter(c => textoCasa(busca, c.nome, c.endereco, c.clienteNome, c.contatoNome))
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  async function apagar({ id, nome }: LocalDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: `Apagar ${nome}?`,
      tom: 'perigo',
      mensagem: 'A casa deixa de existir no sistema.',
      confirmar: 'Apagar a casa',
    })
    if (sim)
      await gravar(async () => {
        await deleteItem('eventos_locais', id)
        return 'Casa apagada.'
      }, 'apagar a casa')
  }

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta('nova')}>
              Nova casa
            </Botao>
          )
        }
      />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            onChange={texto => mudar({ busca: texto })}
            placeholder="Buscar casa ou endereço…"
          />
        }
        mostrando={achadas.length}
        total={casas.length}
        nomeDoItem={['casa', 'casas']}
        onLimpar={() => mudar({ busca: '' })}
      />
      {error && <ErroComTentar mensagem={mensagemDeErro(error, 'ler as casas')} />}
      {loading && <Esqueleto linhas={5} altura="h-24" />}
      {!loading && !error && !achadas.length && (
        <Vazio
          titulo={casas.length ? 'Nenhuma casa com esta busca.' : 'Nenhuma casa ainda.'}
          dica={!casas.length && 'Cadastre o lugar onde os eventos acontecem: a porta confere a posição por ele.'}
        />
      )}
      <ul className="grid gap-3 pb-3 lg:grid-cols-2 2xl:grid-cols-3">
        {achadas.map(casa => {
          const quantas = noites.get(casa.id) ?? 0
          return (
            <li
              key={casa.id}
              className={juntarClasses(
                'cartao flex min-w-0 flex-col gap-2 break-words',
                casa.status === 'Inativo' && 'apagado',
              )}
            >
              <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
                <h3 className="min-w-0 font-medium text-slate-900">{casa.nome}</h3>
                {casa.status === 'Inativo' && <Selo>inativa</Selo>}
                {casa.geo ? (
                  <Selo tom="ok" semPonto discreto>
                    cerca de {casa.geo.raioM} m
                  </Selo>
                ) : (
                  <Selo tom="atencao" semPonto discreto title="O check-in não confere a posição">
                    sem cerca
                  </Selo>
                )}
              </div>
              <p className="text-sm text-slate-600">
                {[casa.clienteNome, casa.endereco].filter(Boolean).join(' · ') || 'sem endereço'}
              </p>
              {(casa.contatoNome || casa.contatoTelefone) && (
                <p className="text-sm text-slate-600">
                  {[casa.contatoNome, casa.contatoTelefone].filter(Boolean).join(' · ')}
                </p>
              )}
              <div className="mt-auto flex items-center gap-1">
                <span className="mr-auto text-sm text-slate-500 tabular-nums">
                  {quantas > 0 && quantidadeComNome(quantas, 'evento', 'eventos')}
                </span>
                {pode('editar') && (
                  <BotaoIcone title={`Editar ${casa.nome}`} onClick={() => setAberta(casa.id)}>
                    <Pencil aria-hidden size={16} />
                  </BotaoIcone>
                )}
                {pode('excluir') && (
                  <BotaoIcone
                    title={quantas ? `${casa.nome} tem eventos: edite e deixe inativa` : `Apagar ${casa.nome}`}
                    disabled={gravando || quantas > 0}
                    onClick={() => void apagar(casa)}
                  >
                    <Trash2 aria-hidden size={16} />
                  </BotaoIcone>
                )}
              </div>
            </li>
          )
        })}
      </ul>
      {aberta && (
        <JanelaDaCasa
          casa={casas.find(c => c.id === aberta) ?? null}
          clientes={clientes}
          aoFechar={() => setAberta(null)}
        />
      )}
    </Pagina>
  )
}
