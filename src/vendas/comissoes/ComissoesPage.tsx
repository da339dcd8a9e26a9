/*
 * Shows the commissions of one month, one card per seller, and lets whoever has permission launch
 * them to accounts payable or edit the rules behind them. The month comes from the screen filters
 * and, with the rules and a repeat counter, forms the key under which the server's calculation is
 * read. Launching a commission or retrying bumps the counter, so the figures come back from the
 * server instead of being adjusted here. Contracts, clients and user profiles serve for labels and
 * for the choices in the rule window, not for the sums.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { novoId } from '@nuvem/comum/caminhos'
import { HandCoins, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { compararTexto, emLista, pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { CartaoDoVendedor } from './CartaoDoVendedor'
import { JanelaDaRegra } from './JanelaDaRegra'
import { ListaDasRegras } from './ListaDasRegras'
import type { ComissaoDoMes, RegraDeComissao } from './tipos'

const comissoesDoMes = noServidor<typeof import('./servidor/comissoesDoMes.funcao')>('comissoesDoMes')
const lancarComissao = noServidor<typeof import('./servidor/lancarComissao.funcao')>('lancarComissao')

/**
 * Sums up what one seller has pending, as a phrase for the notice. Entries of 10000 cents in
 * 2026-09 and 5000 in 2026-10 give the text for 15000 cents, the name and "09/2026 a 10/2026".
 */
function oQueFicou([vendedor, atrasadas]: [string, { mes: Mes; totalCentavos: number }[]]): string {
  // Months are year-month text, so a plain text sort is also chronological.
  const meses = atrasadas.map(({ mes }) => mes).sort()
  const total = formatarCentavos(somaDe(atrasadas, ({ totalCentavos }) => totalCentavos))
  // The Set merges the two ends when they are equal: one pending month prints once, not as
  // "09/2026 a 09/2026". Months in between are not listed, though their amounts are in the total.
  return `${total} de ${vendedor} (${[...new Set([meses[0], meses.at(-1)])].map(mesBr).join(' a ')})`
}

export function ComissoesPage() {
  const { ator } = useAuth()
  const { gravar } = useGravacao({ frase: erro => `Não foi possível lançar: ${mensagemDeErro(erro)}` })
  const [filtros, filtrar] = useFiltrosDaTela({ mes: hoje().slice(0, 7) })
  // The filter may hold text that is not a month. It then falls back to the current one, and
  // everything below can rely on a valid Mes.
  const mes = ehMes(filtros.mes) ? filtros.mes : hoje().slice(0, 7)
  const { data: regras, carregando, erro: falha } = useCollection('comissoes_regras')
  const { data: contratos } = useCollection('contratos')
  const { data: clientes } = useCollection('clientes')
  const { data: perfis } = useCollection<PerfilDeUsuario & { id: string }>('usuarios')
  // Null means the window is closed, an object with a null rule means a new one, and an object
  // with a rule means editing it. The wrapper is what tells "closed" from "new".
  const [aberta, setAberta] = useState<{ regra: RegraDeComissao | null } | null>(null)
  // The vendedorId of the card being launched, or empty when there is none.
  const [lancando, setLancando] = useState('')
  // Has no meaning beyond being part of the reading key: a new number makes a new key.
  const [vez, setVez] = useState(0)
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  // Uma regra nova muda o mês que está na tela.
  const versao = regras.map(regra => JSON.stringify(regra)).join()
  // Stays null until the rules arrive, because versao would otherwise describe an unfinished list
  // and change right after.
  const chave = carregando ? null : `${mes}|${vez}|${versao}`
  const { atual, anterior } = useLeitura(chave, () => comissoesDoMes({ mes }), { seguir: true })
  // While a new key is being read, the previous result stays on screen only if it belongs to the
  // same month. After a launch, "2026-11|0|…" still serves for 2026-11, so the cards don't blink;
  // on moving to 2026-12 it is dropped, or November's figures would sit under December.
  const lido = atual ?? (anterior?.chave.startsWith(mes) ? anterior : undefined)
  const comissoes = lido?.valor?.comissoes ?? []
  const fora = lido?.valor?.foraDoAcesso ?? 0
  const semRegra = lido?.valor?.semRegra ?? []
  const porLancar = lido?.valor?.porLancar ?? []
  // The earliest pending month, which the notice offers to open. With nothing pending it is
  // undefined and the notice is not drawn.
  const [primeira] = porLancar.map(atrasada => atrasada.mes).sort()
  // A failure to read the rules comes first, since the calculation's key depends on them.
  const erro = falha ?? lido?.erro

  // Labels join the contract number and the client's name, and drop whichever is missing so no
  // loose separator is left.
  const rotulos = useMemo(() => {
    const nomes = mapaPorId(clientes)
    return new Map(
      contratos.map(({ id, numero, clienteId }) => [
        id,
        [numero, nomes.get(clienteId)?.nome].filter(Boolean).join(' · '),
      ]),
    )
  }, [contratos, clientes])
  // Uses || and not ??, because a contract with neither number nor client has an empty label and
  // must also fall back to its id.
  const rotuloDoContrato = (id: string) => rotulos.get(id) || id
  // A profile with no ativo field counts as active; only an explicit false removes it. Blank names
  // go too. flatMap builds a new array, so the sort does not reorder the collection's own data.
  const vendedores = perfis
    .flatMap(({ id, nome, ativo }) => (ativo !== false && nome?.trim() ? [{ id, nome: nome.trim() }] : []))
    .sort((a, b) => compararTexto(a.nome, b.nome))

  // Sends just the person and the month. The amount in the message is the one the server returns,
  // which may differ from the card if something changed since it was read.
  async function lancar({ vendedorId, vendedorNome }: ComissaoDoMes) {
    setLancando(vendedorId)
    await gravar(
      async () => {
        const { totalCentavos, atualizada } = await lancarComissao({ chave: novoId(), vendedorId, mes })
        const valor = formatarCentavos(totalCentavos)
        return atualizada
          ? `Comissão de ${vendedorNome} ATUALIZADA no Contas a Pagar (${valor}).`
          : `Comissão de ${vendedorNome} lançada no Contas a Pagar: ${valor}.`
      },
      '',
      vendedorId,
    )
    // Reached once gravar resolves, whatever it resolved to: the card is released and the month
    // read again, which is how it learns that it is now launched.
    setLancando('')
    setVez(feitas => feitas + 1)
  }

  // False without permission, which React draws as nothing. The header uses it when there are
  // rules and the empty panel when there are none, so the two don't show it together.
  const novaRegra = pode('inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta({ regra: null })}>
      Nova regra
    </Botao>
  )
  // The order of the branches matters: an error wins over old figures, the skeleton shows until
  // there is a reading, and only then can the page say that there is nothing. Both empty panels
  // also require fora to be zero, since commissions hidden by access do exist and the notice below
  // counts them. A card already launched needs permission to edit, one not yet launched needs
  // permission to insert.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="Quanto cada pessoa ganha pelos contratos que vendeu."
        acoes={
          <>
            <CampoMes setas valor={mes} aoMudar={novo => filtrar({ mes: novo })} />
            {regras.length > 0 && novaRegra}
          </>
        }
      />
      {semRegra.length > 0 && (
        <Aviso>
          Vendeu e ainda não tem regra de comissão: {semRegra.join(', ')}. Sem ela, nada se apura para essa pessoa.
        </Aviso>
      )}
      {primeira && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={() => filtrar({ mes: primeira })}>
              Abrir {mesBr(primeira)}
            </Botao>
          }
        >
          Ficou por lançar em meses anteriores:{' '}
          {emLista([...agruparPor(porLancar, ({ vendedorNome }) => vendedorNome)].map(oQueFicou))}.
        </Aviso>
      )}
      {erro ? (
        <ErroComTentar
          mensagem={mensagemDeErro(erro, 'apurar as comissões')}
          aoTentar={() => setVez(feitas => feitas + 1)}
        />
      ) : !lido ? (
        <Painel className="p-4!">
          <Esqueleto linhas={6} altura="h-11" />
        </Painel>
      ) : regras.length === 0 && comissoes.length === 0 && !fora ? (
        <Painel>
          <Vazio
            icone={<HandCoins />}
            titulo="Nenhuma regra de comissão"
            dica="Diga quem recebe, quanto e por quanto tempo. O resto sai dos contratos e das faturas."
            acao={novaRegra}
          />
        </Painel>
      ) : comissoes.length === 0 && !fora ? (
        <Painel>
          <Vazio
            icone={<HandCoins />}
            titulo={`Nenhuma comissão em ${mesBr(mes)}`}
            dica="Nenhum contrato com regra rendeu comissão neste mês."
          />
        </Painel>
      ) : (
        comissoes.map(comissao => (
          <CartaoDoVendedor
            key={comissao.vendedorId}
            comissao={comissao}
            rotuloDoContrato={rotuloDoContrato}
            lancando={lancando === comissao.vendedorId}
            aoLancar={pode(comissao.lancada ? 'editar' : 'inserir') ? () => void lancar(comissao) : undefined}
          />
        ))
      )}
      {fora > 0 && (
        <Aviso gravidade="info">
          {pluralizar(fora, 'comissão', 'comissões')} de {mesBr(mes)} não {fora === 1 ? 'aparece' : 'aparecem'} aqui:{' '}
          {fora === 1 ? 'junta' : 'juntam'} contratos que o seu acesso não inclui.
        </Aviso>
      )}
      {regras.length > 0 && (
        <ListaDasRegras
          regras={regras}
          rotuloDoContrato={rotuloDoContrato}
          aoAbrir={pode('editar') ? regra => setAberta({ regra }) : undefined}
        />
      )}
      {aberta && (
        <JanelaDaRegra
          regra={aberta.regra}
          mes={mes}
          vendedores={vendedores}
          regras={regras}
          contratos={contratos}
          rotuloDoContrato={rotuloDoContrato}
          aoFechar={() => setAberta(null)}
        />
      )}
    </Pagina>
  )
}
