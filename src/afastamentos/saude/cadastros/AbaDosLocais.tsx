/*
 * Lists the places of care with search, filters and, for those allowed to edit, actions to create,
 * edit and switch a place on or off. The filter state from useFiltroDoCadastro narrows locais into
 * visiveis, which feeds both the counter and the long list. Editing goes through JanelaDoLocal,
 * opened by the aberto state, while the on/off action saves straight from the row. The
 * professionals are read just to count how many work at each place.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { type LocalDeAtendimento, TIPOS_DE_LOCAL_DE_SAUDE } from './cadastroDeSaude'
import { JanelaDoLocal } from './JanelaDoLocal'
import { LinhaDoCadastro, type PropsDaAba, semRepetir, useFiltroDoCadastro } from './pecas'
import { salvarLocal } from './salvarCadastro'

export function AbaDosLocais({ locais, profissionais, podeEditar }: PropsDaAba) {
  const { filtro, escolha, daSituacao, naSituacao, daBarra } = useFiltroDoCadastro('tipo', 'cidade')
  // Three states share this value: undefined keeps the window closed, null opens it blank for a
  // new place, and an object opens it for editing. Testing it for truthiness would stop "Novo
  // local" from opening.
  const [aberto, setAberto] = useState<LocalDeAtendimento | null>()
  const { gravar } = useGravacao()
  // Flattens the place ids of the professionals and groups equal ones, so the size of a group is
  // the count for that place. If two professionals list the same id, its row shows 2; an id nobody
  // lists has no group and shows 0.
  const atendem = useMemo(
    () =>
      agruparPor(
        profissionais.flatMap(p => p.locais ?? []),
        id => id,
      ),
    [profissionais],
  )
  const sugestoes = useMemo(() => locais.map(({ id, nome, cidade }) => ({ id, nome, detalhe: cidade ?? '' })), [locais])
  // Offers just the types in use, in the order of the constant. The rows also look up their type
  // label here, which works because each listed place has its own type included.
  const tipos = TIPOS_DE_LOCAL_DE_SAUDE.flatMap(({ valor, rotulo }) =>
    locais.some(({ tipo }) => tipo === valor) ? { id: valor, nome: rotulo } : [],
  )
  // An empty filter value matches the '' in each pair and lets every place through; otherwise the
  // value must equal the field. A place with no city therefore disappears once a city is chosen.
  const visiveis = buscarEOrdenar(
    locais.filter(l => naSituacao(l) && ['', l.tipo].includes(filtro.tipo) && ['', l.cidade].includes(filtro.cidade)),
    filtro.busca,
    ({ nome }) => nome,
    { extraDe: ({ cidade, cnes }) => `${cidade ?? ''} ${cnes ?? ''}` },
  )
  const acoesDe = (local: LocalDeAtendimento) => ({
    editar: () => setAberto(local),
    // A missing ativo counts as active: undefined becomes false on the first click, and false
    // becomes true on the next. The untouched local goes along as the second argument, as in the
    // editing window.
    alternar: () =>
      gravar(() => salvarLocal({ ...local, ativo: local.ativo === false }, local), 'gravar o local', local.id),
  })

  return (
    <>
      <FiltrosDaLista
        busca={
          <BuscaComSugestoes
            {...escolha('busca')}
            itens={sugestoes}
            rotulo="Buscar local"
            placeholder="Nome, cidade ou CNES…"
          />
        }
        filtros={[
          daSituacao,
          { rotulo: 'Tipo', ...escolha('tipo'), opcoes: tipos },
          {
            rotulo: 'Cidade',
            ...escolha('cidade'),
            opcoes: semRepetir(locais.map(({ cidade }) => cidade)),
            todos: 'Todas',
          },
        ]}
        mostrando={visiveis.length}
        total={locais.length}
        nomeDoItem={['local', 'locais']}
        {...daBarra}
        acoes={
          podeEditar && (
            <Botao className="sm:ml-auto" icone={<Plus aria-hidden size={16} />} onClick={() => setAberto(null)}>
              Novo local
            </Botao>
          )
        }
      />
      <Painel>
        {!visiveis.length && (
          <MensagemVazia
            message={locais.length ? 'Nenhum local com esse filtro.' : 'Nenhum local de atendimento cadastrado.'}
          />
        )}
        <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={62}>
          {local => (
            <LinhaDoCadastro
              cadastro={local}
              detalhes={[
                tipos.find(({ id }) => id === local.tipo)?.nome,
                local.cidade && [local.cidade, local.uf].filter(Boolean).join('/'),
                local.cnes && `CNES ${local.cnes}`,
                `${atendem.get(local.id)?.length ?? 0} profissional(is)`,
              ]}
              acoes={podeEditar ? acoesDe(local) : undefined}
            />
          )}
        </ListaLonga>
      </Painel>
      {aberto !== undefined && <JanelaDoLocal local={aberto} aoFechar={() => setAberto(undefined)} />}
    </>
  )
}
