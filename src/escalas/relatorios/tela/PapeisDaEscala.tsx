/*
 * Offers the printable schedules of a month as cards, each with a button that prints for the
 * current choice. The recorte and the month are turned into targets, a type plus an id, and a
 * target without an id disables its button and shows what has to be chosen. The chosen target then
 * goes to the printing hook together with the month.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { ehFreelancer } from '@/cadastro/vinculo'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { CampoDeFiltro, FiltrosDaLista } from '@/data/ui/listas/filtros'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { lotacaoDoMes } from '../../jornada/lotacaoNoPeriodo'
import { AvisoDasOutrasEmpresas } from '../../postos/AvisoDasOutrasEmpresas'
import type { AlvoDoPapel } from '../dadosDosPapeis'
import { useImpressaoDaEscala } from '../useImpressaoDaEscala'
import type { Recorte } from './useRecorte'

/**
 * The id changes meaning with the type: a freelancer is addressed by person id, an employee by the
 * id of the lotação held in that month. An empty id tells the card that there is nothing to print.
 */
function alvoDaPessoa({ escolha, pessoas, escalas }: Recorte, mes: Mes): AlvoDoPapel {
  const pessoa = pessoas.get(escolha.pessoa)
  // Freelancers are settled first, so neither the leaving date nor the lotação lookup applies to
  // them.
  if (ehFreelancer(pessoa)) return { tipo: 'prestador', alvoId: escolha.pessoa }
  const saida = pessoa && dataDaSaida(pessoa)
  // ISO dates compare correctly as text. For 2026-03, someone who left on 2026-02-28 has no
  // target, while leaving on 2026-03-01 still allows March.
  const lotacao = pessoa && !(saida && saida < `${mes}-01`) && lotacaoDoMes(escalas, pessoa, mes)
  return { tipo: 'pessoa', alvoId: lotacao ? lotacao.id : '' }
}

/**
 * For the client paper, a chosen client wins and otherwise the chosen post supplies its own. The
 * person card tells apart no choice made and a person without a post in that month.
 */
const papeisDoRecorte = (
  recorte: Recorte,
  mes: Mes,
): (AlvoDoPapel & { nome: string; conta: string; falta: string })[] => [
  {
    tipo: 'posto',
    alvoId: recorte.escolha.posto,
    nome: 'Quadro do posto',
    falta: 'Escolha o posto.',
    conta: 'O quadro de revezamento que fica no posto: cada pessoa, dia a dia, com as coberturas.',
  },
  {
    tipo: 'diarias',
    alvoId: recorte.escolha.posto,
    nome: 'Diárias do posto',
    falta: 'Escolha o posto.',
    conta: 'Os prestadores de serviço do posto, com as diárias aceitas e as que faltam confirmar.',
  },
  {
    tipo: 'cliente',
    nome: 'Escala do cliente',
    falta: 'Escolha o cliente.',
    alvoId: recorte.escolha.cliente || (recorte.postos.get(recorte.escolha.posto)?.clienteId ?? ''),
    conta: 'Todos os postos de um cliente, sem totais de horas, para enviar a ele.',
  },
  {
    ...alvoDaPessoa(recorte, mes),
    nome: 'Mês da pessoa',
    falta: recorte.escolha.pessoa ? 'Esta pessoa não teve posto neste mês.' : 'Escolha a pessoa.',
    conta: 'O calendário de um colaborador ou as diárias de um freelancer.',
  },
]

export function PapeisDaEscala({ recorte, mesInicial }: { recorte: Recorte; mesInicial: Mes | null }) {
  const imprimir = useImpressaoDaEscala()
  // The given month is read on the first mount alone; later changes of the prop do not move the
  // field. An invalid or absent value falls back to the current month, as 2026-03-15 cut to
  // 2026-03.
  const [mes, setMes] = useState(ehMes(mesInicial) ? mesInicial : hoje().slice(0, 7))
  return (
    <>
      <FiltrosDaLista filtros={recorte.filtros} aoLimpar={recorte.limpar}>
        <CampoDeFiltro nome="Mês">
          <CampoMes valor={mes} aoMudar={setMes} />
        </CampoDeFiltro>
      </FiltrosDaLista>
      <AvisoDasOutrasEmpresas />
      <div className="grid gap-3 sm:grid-cols-2 xl:grid-cols-4">
        {papeisDoRecorte(recorte, mes).map(({ nome, conta, falta, ...alvo }) => (
          <Cartao key={nome} className="flex flex-col items-start gap-3 text-sm text-slate-600">
            <Botao
              variante="secundario"
              icone={<Printer aria-hidden size={16} />}
              disabled={!alvo.alvoId}
              onClick={() => imprimir(alvo, mes)}
            >
              {nome}
            </Botao>
            <p>
              {conta} {!alvo.alvoId && <span className="font-medium text-slate-900">{falta}</span>}
            </p>
          </Cartao>
        ))}
      </div>
    </>
  )
}
