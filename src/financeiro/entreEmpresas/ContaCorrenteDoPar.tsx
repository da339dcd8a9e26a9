/*
 * Shows the running account between two group companies: who owes whom, the loan terms, warnings
 * and the movements. The parent supplies the pair's totals, the lines and the contract; this
 * component words them and opens the contract window. The lines must arrive oldest first, because
 * the last one is taken as the latest movement and the table reverses them. Lines before the
 * period are hidden from the table but still go to the download.
 */
import { Download } from 'lucide-react'
import { useState } from 'react'
import type { Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { baixarArquivoDeTexto } from '@/data/csv/baixarArquivoDeTexto'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useAuth } from '@/sessao/contexto'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { lancaDespesas } from '../direitos'
import { csvDoPar, type LinhaDoPar, type ParEntreEmpresas } from './contaCorrente'
import { avisosDoPar, IOF_DO_MUTUO, idDoContratoDeMutuo, JUROS_DO_MUTUO, type TermosDoMutuo } from './contratoDeMutuo'
import { JanelaDoContratoDeMutuo } from './JanelaDoContratoDeMutuo'
import { useEntreEmpresas } from './useEntreEmpresas'

/**
 * Keyed by origem.tipo: a new kind of origin needs a label here.
 */
const ORIGENS = { despesa: 'Conta paga', fatura: 'Fatura recebida', transferencia: 'Transferência' }

function TermosCombinados({ termos }: { termos: TermosDoMutuo }) {
  // The defaults apply to undefined fields, so an empty contract ({}) still reads as terms yet to
  // be settled.
  const { juros = 'a-definir', iof = 'a-definir-contador', taxaTexto, prazo, limiteCentavos, contratoEm } = termos
  // Key order is display order. The rate is added just for 'combinados', and a limit of zero reads
  // as 'sem limite', the same meaning the form gives it.
  const linhas = {
    Juros: JUROS_DO_MUTUO[juros] + (juros === 'combinados' ? ` (${taxaTexto})` : ''),
    IOF: IOF_DO_MUTUO[iof],
    Prazo: prazo ? diaBr(prazo) : 'não combinado',
    Limite: limiteCentavos ? formatarCentavos(limiteCentavos) : 'sem limite',
    'Contrato assinado': termos.contratoAssinado ? `sim${contratoEm ? `, em ${diaBr(contratoEm)}` : ''}` : 'não',
    Observação: termos.observacao,
  }
  // Rows with an empty value are dropped, which in practice removes Observação when nothing was
  // noted.
  return (
    <ul className="flex flex-wrap gap-x-8 gap-y-1 text-sm text-slate-900">
      {Object.entries(linhas).map(
        ([rotulo, valor]) =>
          valor && (
            <li key={rotulo}>
              <span className="text-slate-500">{rotulo}:</span> {valor}
            </li>
          ),
      )}
    </ul>
  )
}

interface Props {
  par: ParEntreEmpresas
  linhas: readonly LinhaDoPar[]
  contrato: TermosDoMutuo | undefined
  periodo: Periodo
}

export function ContaCorrenteDoPar({ par, linhas, contrato, periodo }: Props) {
  const { ator } = useAuth()
  const { nomeDaEmpresa: nome } = useEntreEmpresas()
  const [editando, setEditando] = useState(false)
  // The sign carries the direction: above zero, b owes a; below zero, a owes b. Zero would wrongly
  // name a as debtor, so both callers test for it first.
  const quemDeve = (saldo: number) => (saldo > 0 ? `${nome(par.b)} deve` : `${nome(par.a)} deve`)
  const saldo = par.saldoCentavos
  // A balance of 15000 cents reads as b owing R$ 150,00 to a; -15000 swaps the two names and shows
  // the same amount, since Math.abs removes the sign.
  const titulo = saldo
    ? `${quemDeve(saldo)} ${formatarCentavos(Math.abs(saldo))} a ${nome(saldo > 0 ? par.a : par.b)}`
    : `${nome(par.a)} e ${nome(par.b)} estão quites`
  // The terms concern both companies, so access is checked against a and b together and not
  // against the contract alone. It also requires a signed-in user, which is what lets
  // lancaDespesas take ator further down without another null check.
  const veOCombinado =
    !!ator && estaAoAlcance('mutuos_contratos', ator, { id: idDoContratoDeMutuo(par), dados: { a: par.a, b: par.b } })
  // The warnings are told whether the user may see the terms. The latest movement comes from all
  // the lines, not just those in the period, and is undefined when there are none.
  const avisos = avisosDoPar({
    par,
    contrato,
    veOCombinado,
    brl: formatarCentavos,
    hoje: hoje(),
    ultimoMovimento: linhas.at(-1)?.data,
  })

  const colunas: Coluna<LinhaDoPar>[] = [
    {
      key: 'origem',
      header: 'Movimento',
      // The second note appears just for unconfirmed lines; otherwise that entry is false.
      render: ({ origem, confirmado }) => (
        <ComApoio apoio={[ORIGENS[origem.tipo], !confirmado && 'ninguém confirmou o empréstimo']}>
          <span className="whitespace-normal">{origem.descricao}</span>
        </ComApoio>
      ),
    },
    { key: 'data', header: 'Data', render: ({ data }) => diaBr(data) },
    {
      key: 'credora',
      header: 'Quem pôs o dinheiro',
      render: ({ credoraId }) => <span className="whitespace-normal">{nome(credoraId)}</span>,
    },
    { key: 'valor', header: 'Valor', align: 'right', render: ({ valorCentavos }) => formatarCentavos(valorCentavos) },
    {
      key: 'saldo',
      header: 'Saldo depois',
      align: 'right',
      // Shows the balance right after this movement, without its sign; the note below says who
      // owed at that point, or 'quites' at zero.
      render: ({ saldoDepoisCentavos: depois }) => (
        <ComApoio apoio={[depois ? quemDeve(depois) : 'quites']}>
          <div className="min-w-40">{formatarCentavos(Math.abs(depois))}</div>
        </ComApoio>
      ),
    },
  ]

  function baixar() {
    // Passes the full list, so the file also holds the movements from before periodo.de that the
    // table leaves out.
    const { texto, nomeArquivo } = csvDoPar(par, linhas, nome)
    baixarArquivoDeTexto(texto, nomeArquivo, 'text/csv')
  }

  // The filter makes a new array before reverse, so the linhas prop keeps its order. The contract
  // button needs both sight of the terms and the right to enter expenses.
  return (
    <section className="flex flex-col gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <div>
          <h2 className="text-lg font-semibold text-slate-900">{titulo}</h2>
          <p className="text-sm text-slate-600">
            Até {diaBr(periodo.ate)}, {nome(par.a)} pôs {formatarCentavos(par.aPosCentavos)} e {nome(par.b)} pôs{' '}
            {formatarCentavos(par.bPosCentavos)}, em {par.movimentos} movimento(s).
          </p>
        </div>
        <Botao variante="secundario" icone={<Download aria-hidden size={16} />} onClick={baixar}>
          Baixar a conta corrente
        </Botao>
      </div>
      <AntesDaLista titulo="Contrato entre as empresas">
        <Cartao>
          <CartaoTitulo
            acoes={
              veOCombinado &&
              lancaDespesas(ator) && (
                <Botao variante="secundario" onClick={() => setEditando(true)}>
                  {contrato ? 'Editar' : 'Registrar o combinado'}
                </Botao>
              )
            }
          >
            Contrato entre as empresas
          </CartaoTitulo>
          {veOCombinado ? (
            <TermosCombinados termos={contrato ?? {}} />
          ) : (
            <p className="text-sm text-slate-600">O que as duas combinaram só aparece a quem vê as duas.</p>
          )}
        </Cartao>
        {avisos.map(({ tom, texto }) => (
          <Aviso key={texto} gravidade={tom} papel={tom === 'atencao' ? 'alert' : undefined}>
            {texto}
          </Aviso>
        ))}
      </AntesDaLista>
      <DataTable
        columns={colunas}
        data={linhas.filter(({ data }) => data >= periodo.de).reverse()}
        getRowId={({ ordem }) => String(ordem)}
        emptyMessage="Nenhum movimento entre as duas neste período: o saldo vem de antes."
      />
      {editando && <JanelaDoContratoDeMutuo par={par} contrato={contrato} aoFechar={() => setEditando(false)} />}
    </section>
  )
}
