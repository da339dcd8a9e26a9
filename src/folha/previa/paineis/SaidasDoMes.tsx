import { useState } from 'react'
import { AcertoAberto } from '@/afastamentos/rescisao/AcertoDaFicha'
import { variaveisDoMesDaSaida } from '@/afastamentos/rescisao/mesDaSaida'
import { fraseDoQueMudou } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PessoaDaPrevia } from '../../calculo/pessoaDaPrevia'
import { folhaFechadaVigente, linhaDaPessoa } from '../../folhaFechada'
import { SecaoRecolhivel } from '../SecaoRecolhivel'
import type { Previa } from '../tipos'

interface PropsDoItem {
  pessoa: PessoaDaPrevia
  foiPaga: boolean
  /** O que mudou desde que se confirmou o termo; vazio se nada. */
  aRefazer: string
  aoAbrir: () => void
}

function ItemDaSaida({ pessoa, foiPaga, aRefazer, aoAbrir }: PropsDoItem) {
  const { func, r, diaDaSaida } = pessoa
  const { horaExtraCentavos, adicionalNoturnoCentavos, faltas } = variaveisDoMesDaSaida(pessoa)
  const vales = r.descontoVT + r.descontoVR
  return (
    <li className="space-y-0.5 py-2 first:pt-0 last:pb-0">
      <p>
        <b className="font-medium">{func.nome}</b> · sai em {diaBr(diaDaSaida)}
      </p>
      <p className="text-slate-600 tabular-nums">
        Vão no termo: hora extra {formatarCentavos(horaExtraCentavos)} · adicional noturno{' '}
        {formatarCentavos(adicionalNoturnoCentavos)} · {faltas} falta(s)
      </p>
      {aRefazer && <p className="text-red-700">{aRefazer}</p>}
      {vales > 0 && (
        <p className="text-amber-800">
          A folha descontaria {formatarCentavos(vales)} de vale-transporte/refeição; o termo não desconta sozinho — o
          desconto do vale no mês da saída é decisão do contador.
        </p>
      )}
      {foiPaga && (
        <p className="text-red-700">
          Este mês foi fechado COM esta pessoa: o saldo de salário pode ter sido pago na folha e no termo. Confira antes
          de pagar o termo.
        </p>
      )}
      <Botao variante="escritorio" onClick={aoAbrir}>
        Abrir o acerto de contas
      </Botao>
    </li>
  )
}

export function SaidasDoMes({ previa: { saidas, contexto, competencia } }: { previa: Previa }) {
  const [aberto, setAberto] = useState<string | null>(null)
  const foiPaga = ({ func, empresaId }: PessoaDaPrevia) =>
    !!linhaDaPessoa(folhaFechadaVigente(contexto.fechadasDoMes, competencia, empresaId), func.id)
  function aRefazer({ func }: PessoaDaPrevia): string {
    const rescisao = contexto.rescisoes.get(func.id)?.find(({ id }) => id === func.rescisaoId)
    return rescisao ? fraseDoQueMudou(rescisao, rescisao.mudouDepois) : ''
  }
  const pedeAtencao = saidas.some(pessoa => foiPaga(pessoa) || aRefazer(pessoa))
  return (
    <>
      {saidas.length > 0 && (
        <SecaoRecolhivel
          titulo="Saem neste mês"
          resumo={pluralizar(
            saidas.length,
            'pessoa recebe pelo termo de rescisão',
            'pessoas recebem pelo termo de rescisão',
          )}
          tom={pedeAtencao ? 'atencao' : undefined}
          abrirQuando={pedeAtencao}
        >
          <ul className="divide-y divide-slate-100">
            {saidas.map(pessoa => (
              <ItemDaSaida
                key={pessoa.func.id}
                pessoa={pessoa}
                foiPaga={foiPaga(pessoa)}
                aRefazer={aRefazer(pessoa)}
                aoAbrir={() => setAberto(pessoa.func.id)}
              />
            ))}
          </ul>
        </SecaoRecolhivel>
      )}
      {aberto && <AcertoAberto funcionarioId={aberto} aoFechar={() => setAberto(null)} />}
    </>
  )
}
