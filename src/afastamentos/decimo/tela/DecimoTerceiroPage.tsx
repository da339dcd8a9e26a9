/*
 * Shows the 13º of one year: totals, deadlines, closing and the list of people. The chosen year
 * feeds `useDecimo`, whose result, error and progress decide what appears, and the same result is
 * handed to the totals, the closing panel and the list. The closing panel also needs a single
 * company, so without one the page shows the figures and asks the user to pick it.
 */
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { quantidadeComNome } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { avisoDaTabelaDoInss } from '@/folha/tabelas/inss'
import { avisoDaTabelaDoIrrf } from '@/folha/tabelas/irrf'
import { useEmpresa } from '@/sessao/empresa'
import { type ItemDoDecimo, somaDosItens } from '../itensDoDecimo'
import { anoDoDecimoEmCurso, prazosDoDecimo } from '../prazosDoDecimo'
import { useDecimo } from '../useDecimo'
import { FechamentoDoDecimo } from './FechamentoDoDecimo'
import { ListaDoDecimo } from './ListaDoDecimo'

function Totais({ itens }: { itens: readonly ItemDoDecimo[] }) {
  // People who left and people with no gross amount are out of the cards, though they stay in the
  // list below, which receives all the items.
  const ficam = itens.filter(({ desligado, r }) => !desligado && r.brutoCentavos > 0)
  const soma = (campo: Parameters<typeof somaDosItens>[1]) => formatarCentavos(somaDosItens(ficam, campo))
  return (
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      <CartaoKpi
        rotulo="13º bruto"
        valor={soma('brutoCentavos')}
        apoio={`${quantidadeComNome(ficam.length, 'pessoa', 'pessoas')}, sem as desligadas`}
      />
      <CartaoKpi
        rotulo="1ª parcela"
        valor={soma('primeiraParcelaAPagarCentavos')}
        apoio={`mais ${soma('adiantadoNasFeriasCentavos')} nas férias`}
      />
      <CartaoKpi rotulo="2ª parcela" valor={soma('segundaParcelaAPagarCentavos')} apoio="já sem o INSS e o IRRF" />
      <CartaoKpi rotulo="FGTS" valor={soma('fgtsCentavos')} apoio="a empresa recolhe" />
    </div>
  )
}

/**
 * Counted back from the current year and including it: in 2026 the options run from 2026 to 2021.
 */
const ANOS_A_VISTA = 6

export function DecimoTerceiroPage() {
  const atual = Number(hoje().slice(0, 4))
  // The initial year follows the 13º in progress rather than `atual`, which only builds the
  // options. The function form makes it run on the first render alone, so a choice by the user is
  // kept.
  const [ano, setAno] = useState(() => anoDoDecimoEmCurso(hoje()))
  const { conta, erro, andamento, recalcular } = useDecimo(ano)
  const { empresasVisiveis, empresaSelecionada } = useEmpresa()
  // With a single visible company it is used even if not selected. With several and no valid
  // selection the result is undefined, which hides the closing panel and shows the request to
  // choose.
  const empresa = empresasVisiveis.find(({ id }) => id === empresaSelecionada || empresasVisiveis.length === 1)
  // Checked against December of the chosen year. A check with nothing to say contributes an empty
  // list, so only real notices remain; before the calculation arrives there is no `baseLegal` to
  // check.
  const tabelasAntigas = conta
    ? [avisoDaTabelaDoInss, avisoDaTabelaDoIrrf].flatMap(aviso => aviso(`${ano}-12`, conta.baseLegal) ?? [])
    : []
  // The options are strings, so the choice goes back to a number before it is stored.
  // Recalculating is blocked while a calculation is in progress.
  const acoes = (
    <>
      <SelecaoComBusca
        aria-label="Ano"
        className="w-28"
        ordenar={false}
        value={ano}
        aoEscolher={valor => setAno(Number(valor))}
        opcoes={Array.from({ length: ANOS_A_VISTA }, (_, i) => String(atual - i))}
      />
      <Botao
        variante="secundario"
        icone={<RefreshCw aria-hidden size={14} />}
        disabled={!!andamento}
        onClick={recalcular}
      >
        Recalcular
      </Botao>
    </>
  )
  // The skeleton needs both no error and no result; an error that comes with a result shows above
  // it without hiding it. The `key` of the closing panel joins year and company, so changing
  // either mounts it afresh and nothing typed for one closing carries over to another.
  return (
    <Pagina>
      <TituloDaPagina titulo="13º salário" subtitulo="Os avos e as duas parcelas de cada pessoa." acoes={acoes} />
      {erro && <ErroComTentar mensagem={erro} aoTentar={recalcular} />}
      {!erro && !conta && (
        <>
          <BarraDeAndamento rotulo="Somando as horas extras e o noturno do ano" andamento={andamento} />
          <Esqueleto linhas={4} altura="h-24" />
        </>
      )}
      {conta && (
        <>
          <AntesDaLista
            titulo="Totais, prazos e fechamento"
            avisos={
              <>
                <Aviso gravidade="info">{prazosDoDecimo(ano).aviso}</Aviso>
                {tabelasAntigas.map(frase => (
                  <Aviso key={frase}>{frase}</Aviso>
                ))}
                {!empresa && (
                  <Aviso gravidade="info">
                    Para <b>fechar</b> o 13º (e mandar ao eSocial), escolha a empresa no seletor do topo: o 13º se fecha
                    por empresa.
                  </Aviso>
                )}
              </>
            }
          >
            <Totais itens={conta.itens} />
            {empresa && (
              <FechamentoDoDecimo
                key={`${ano} ${empresa.id}`}
                conta={conta}
                empresa={empresa}
                recalcular={recalcular}
              />
            )}
          </AntesDaLista>
          <ListaDoDecimo ano={ano} itens={conta.itens} />
        </>
      )}
    </Pagina>
  )
}
