import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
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
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { AvisoDeRepetidos } from '@/data/ui/pessoas/repetidos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { ClienteDeEvento } from '../tipos'
import { envioDaFaturaDoContratante } from './envioDaFatura'
import { JanelaDoContratante } from './JanelaDoContratante'
import { useNoitesPor } from './useNoites'

const CONTRATANTES = 'eventos_clientes'

export function EventosClientesPage() {
  const { ator } = useAuth()
  const { data: clientes, loading, error } = useCollection(CONTRATANTES)
  const { data: casas } = useCollection('eventos_locais')
  const noites = useNoitesPor('clienteId')
  const { cfg } = useEventosConfig()
  const { gravar, gravando } = useGravacao()
  const [{ busca }, mudar] = useFiltrosDaTela({ busca: '' })
  /** O id do contratante aberto, ou "novo". */
  const [aberto, setAberto] = useState<string | null>(null)

  const emOrdem = useMemo(
    () =>
      clientes.toSorted(
        (a, b) => Number(a.status === 'Inativo') - Number(b.status === 'Inativo') || compararTexto(a.nome, b.nome),
      ),
    [clientes],
  )
  const achados = emOrdem.filter(c => textoCasa(busca, c.nome, c.cnpj, c.contatoNome, c.telefone, c.email))
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  async function apagar({ id, nome }: ClienteDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: `Excluir ${nome}?`,
      tom: 'perigo',
      mensagem: 'O contratante deixa de existir no sistema. As casas dele ficam sem contratante.',
      confirmar: 'Excluir o contratante',
    })
    if (sim)
      await gravar(async () => {
        await deleteItem(CONTRATANTES, id)
        return 'Contratante excluído.'
      }, 'excluir o contratante')
  }

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberto('novo')}>
              Novo contratante
            </Botao>
          )
        }
      />
      <AvisoDeRepetidos colecao={CONTRATANTES} itens={clientes} onAbrir={({ id }) => setAberto(id)} />
      <FiltrosDaLista
        busca={
          <CaixaDeBusca
            valor={busca}
            onChange={texto => mudar({ busca: texto })}
            placeholder="Buscar nome, CNPJ ou contato…"
          />
        }
        mostrando={achados.length}
        total={clientes.length}
        nomeDoItem={['contratante', 'contratantes']}
        onLimpar={() => mudar({ busca: '' })}
      />
      {error && <ErroComTentar mensagem={mensagemDeErro(error, 'ler os contratantes')} />}
      {loading && <Esqueleto linhas={5} altura="h-24" />}
      {!loading && !error && !achados.length && (
        <Vazio
          titulo={clientes.length ? 'Nenhum contratante com esta busca.' : 'Nenhum contratante ainda.'}
          dica={!clientes.length && 'Cadastre quem contrata a equipe: a fatura e o relatório da noite vão para ele.'}
        />
      )}
      <ul className="grid gap-3 pb-3 lg:grid-cols-2 2xl:grid-cols-3">
        {achados.map(cliente => {
          const locais = casas.filter(c => c.clienteId === cliente.id).length
          const eventos = noites.get(cliente.id) ?? 0
          const inativo = cliente.status === 'Inativo'
          return (
            <li key={cliente.id} className={juntarClasses('cartao flex flex-col gap-2', inativo && 'apagado')}>
              <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
                <h3 className="min-w-0 flex-1 font-medium text-slate-900">{cliente.nome}</h3>
                {inativo && <Selo>inativo</Selo>}
                <p className="text-sm text-slate-500 tabular-nums">
                  {[locais > 0 && `${locais} local(is)`, eventos > 0 && `${eventos} evento(s)`]
                    .filter(Boolean)
                    .join(' · ')}
                </p>
              </div>
              <p className="text-sm text-slate-600 tabular-nums">
                {[cliente.cnpj, cliente.contatoNome, cliente.telefone].filter(Boolean).join(' · ') ||
                  'sem dados de contato'}
              </p>
              {envioDaFaturaDoContratante(cliente, cfg).levaTermo && (
                <p className="text-sm text-slate-600">A fatura vai com o termo (equipe e horários)</p>
              )}
              <div className="mt-auto flex justify-end gap-2">
                {pode('editar') && (
                  <Botao
                    variante="escritorio"
                    icone={<Pencil aria-hidden size={14} />}
                    aria-label={`Editar ${cliente.nome}`}
                    onClick={() => setAberto(cliente.id)}
                  >
                    Editar
                  </Botao>
                )}
                {pode('excluir') && (
                  <Botao
                    variante="escritorio"
                    icone={<Trash2 aria-hidden size={14} />}
                    aria-label={`Excluir ${cliente.nome}`}
                    title={eventos ? 'Já teve eventos: edite e deixe inativo' : undefined}
                    disabled={gravando || eventos > 0}
                    onClick={() => void apagar(cliente)}
                  >
                    Excluir
                  </Botao>
                )}
              </div>
            </li>
          )
        })}
      </ul>
      {aberto && (
        <JanelaDoContratante
          key={aberto}
          contratante={clientes.find(c => c.id === aberto) ?? null}
          todos={clientes}
          cfg={cfg}
          aoAbrir={({ id }) => setAberto(id)}
          aoFechar={() => setAberto(null)}
        />
      )}
    </Pagina>
  )
}
