/*
 * Shows the people the office number can talk to, and starts either a first message or a new group
 * from them. The people come ready in `leitura`; the screen filters them, crosses them with the
 * existing conversations and the groups, and draws one `LinhaDaPessoa` for each. Marks are kept by
 * key, apart from the filters, so a selection can be built over several searches. The two windows
 * at the end open from local state, and navigation goes back to the page through the callbacks.
 */
import { useMemo, useState } from 'react'
import { avisoDeFreelancersOcultos } from '@/cadastro/vinculo'
import { pluralizar } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { useDigitando } from '@/data/ui/listas/useDigitando'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia, Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { FiltrosDasPessoas, SEM_BUSCA_NEM_FILTROS } from '../comecar/FiltrosDasPessoas'
import { JanelaDaPrimeiraMensagem } from '../comecar/JanelaDaPrimeiraMensagem'
import { acaoDaPessoa, type PessoaParaConversa } from '../comecar/pessoasParaConversa'
import { usePessoasFiltradas } from '../comecar/usePessoasFiltradas'
import { NovoGrupo } from '../grupos/NovoGrupo'
import type { EstadoDoConector, GrupoDoWhatsAppQr } from '../tipos'
import { chaveDoConvidado, noGrupo } from '../waQrMotor/convidados'
import { LinhaDaPessoa } from './LinhaDaPessoa'
import { useConversasQueExistem } from './useConversasQueExistem'
import type { PessoasDoWhatsApp } from './usePessoasDoWhatsApp'

interface Props {
  leitura: PessoasDoWhatsApp
  grupos: readonly GrupoDoWhatsAppQr[]
  /**
   * Governs both the button bar and the checkboxes: without it `aoMarcar` is not passed, and the
   * row draws no box.
   */
  podeCriarGrupo: boolean
  conector: EstadoDoConector | null
  aoAbrirConversa: (conversaId: string) => void
  aoCriarGrupo: () => void
}

/** Em quantos grupos está cada pessoa. */
function contarGrupos(grupos: readonly GrupoDoWhatsAppQr[]): ReadonlyMap<string, number> {
  // Keyed by the keys of `convidados`, the same form `chaveDoConvidado` gives. Someone for whom
  // `noGrupo` holds in two groups and fails in a third counts 2; someone in none has no entry, and
  // the row then falls back to 0.
  const contas = new Map<string, number>()
  for (const { convidados } of grupos)
    for (const [chave, convidado] of Object.entries(convidados))
      if (noGrupo(convidado)) contas.set(chave, (contas.get(chave) ?? 0) + 1)
  return contas
}

export function AbaDaAgenda({ leitura, grupos, podeCriarGrupo, conector, aoAbrirConversa, aoCriarGrupo }: Props) {
  // `todas` is the list before any filter. It also tells the two empty messages apart: people
  // exist but the filters hide them, or there is nobody at all.
  const { conversa: todas, pediramSair, freelancersFora, carregando, erro } = leitura
  const [filtros, mudar] = useFiltrosDaTela(SEM_BUSCA_NEM_FILTROS)
  // Passed to `acaoDaPessoa` with `pediramSair`, to decide what the button of each row does.
  const existentes = useConversasQueExistem()
  const marcados = useMarcados()
  // Holds the person whose first message is being written; null keeps the window closed.
  const [aComecar, setAComecar] = useState<PessoaParaConversa | null>(null)
  // Closing the window only resets this flag, so the marks stay for another try.
  const [criando, setCriando] = useState(false)
  const pessoas = usePessoasFiltradas(todas, filtros)
  // Memoised because it walks every guest of every group, and typing in the search box renders
  // this screen again.
  const porPessoa = useMemo(() => contarGrupos(grupos), [grupos])
  // Taken from `todas` and not from `pessoas`, so that a new search does not drop people already
  // marked. With 3 marked and 10 listed, 2 of them in common, the button that marks the list
  // passes 13 keys, yet 11 people are chosen. A mark whose person has left the register does not
  // count.
  const escolhidas = todas.filter(pessoa => marcados.ids.has(chaveDoConvidado(pessoa)))
  // Derived from the search text and handed to the long list together with the filtered people.
  const digitando = useDigitando(filtros.busca)
  const avisoDosFreelancers = avisoDeFreelancersOcultos(freelancersFora)

  return (
    <>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as pessoas')} />}
      <FiltrosDasPessoas leitura={leitura} filtros={filtros} mudar={mudar} mostrando={pessoas.length} />
      {podeCriarGrupo && (
        <div className="flex flex-wrap items-center gap-2">
          <Botao disabled={!escolhidas.length} onClick={() => setCriando(true)}>
            {escolhidas.length
              ? `Criar grupo com ${pluralizar(escolhidas.length, 'pessoa', 'pessoas')}`
              : 'Criar grupo'}
          </Botao>
          <Botao
            variante="fantasma"
            disabled={!pessoas.length}
            onClick={() => marcados.definir([...marcados.ids, ...pessoas.map(chaveDoConvidado)])}
          >
            Marcar as {pessoas.length} da lista
          </Botao>
          {escolhidas.length > 0 && (
            <Botao variante="fantasma" onClick={() => marcados.definir([])}>
              Desmarcar
            </Botao>
          )}
          {!escolhidas.length && <span className="text-sm text-slate-600">Marque quem vai receber o convite.</span>}
        </div>
      )}
      <Painel>
        {carregando ? (
          <div className="p-3">
            <Esqueleto linhas={8} altura="h-12" />
          </div>
        ) : pessoas.length ? (
          <ListaLonga
            itens={pessoas}
            idDe={chaveDoConvidado}
            className="divide-y divide-slate-200 border-b border-slate-200"
            digitando={digitando}
          >
            {pessoa => {
              // The list, the marks and the group count must share this key. The request to leave
              // is looked up by `conversaChave` instead, because `pediramSair` holds contact ids.
              const chave = chaveDoConvidado(pessoa)
              const { checked, aoMudar } = marcados.marca(chave)
              return (
                <LinhaDaPessoa
                  p={pessoa}
                  sair={pediramSair.has(pessoa.conversaChave)}
                  acao={acaoDaPessoa(pessoa, existentes, pediramSair)}
                  aoAbrir={aoAbrirConversa}
                  aoComecar={() => setAComecar(pessoa)}
                  marcada={checked}
                  {...(podeCriarGrupo && { aoMarcar: aoMudar })}
                  emGrupos={porPessoa.get(chave)}
                />
              )
            }}
          </ListaLonga>
        ) : todas.length ? (
          <Vazio titulo="Ninguém com estes filtros" dica="Limpe os filtros para ver todas as pessoas do cadastro." />
        ) : (
          <MensagemVazia message="Ninguém para conversar ainda." />
        )}
      </Painel>
      {avisoDosFreelancers && <p className="text-sm text-slate-600">{avisoDosFreelancers}</p>}
      {aComecar && (
        <JanelaDaPrimeiraMensagem
          pessoa={aComecar}
          aoFechar={() => setAComecar(null)}
          aoAbrirConversa={aoAbrirConversa}
        />
      )}
      {criando && (
        <NovoGrupo
          marcados={escolhidas}
          leitura={leitura}
          conector={conector}
          aoFechar={() => setCriando(false)}
          aoCriar={aoCriarGrupo}
        />
      )}
    </>
  )
}
