/*
 * Defines the columns of the diárias queue: person, situation, value and actions. Each row arrives
 * already assessed, and its motivo decides between a box to tick and plain text. The gestures come
 * from the caller, and a null one removes its control from the rows.
 */
import { PencilLine } from 'lucide-react'
import { primeiroNome } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosSemMoeda } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import type { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SITUACOES_DA_DIARIA, type SituacaoDaDiaria } from '../remessas/estadoDasDiarias'
import { porqueNaoPorFora } from './elegibilidade'
import { apoioDaLinha, type LinhaDaFila } from './filaDasDiarias'
import { porqueNaoCorrige } from './porqueNaoCorrige'

/**
 * The Record type demands a tone for each situation, so a new one doesn't compile until it gets
 * its own here.
 */
const TONS: Readonly<Record<SituacaoDaDiaria, Tom>> = {
  pago: 'ok',
  em_remessa: 'aCaminho',
  aguardando: 'aCaminho',
  presa: 'grave',
  recusado: 'grave',
  retido: 'atencao',
  pendente: 'neutro',
}

interface Gestos {
  /** Nulos para quem não edita. */
  marcar: ReturnType<typeof useMarcados>['marca'] | null
  corrigir: ((linha: LinhaDaFila) => void) | null
  pagarPorFora: ((linha: LinhaDaFila) => void) | null
  ver: (linha: LinhaDaFila) => void
}

export const colunasDasDiarias = ({ marcar, corrigir, pagarPorFora, ver }: Gestos): Coluna<LinhaDaFila>[] => [
  {
    key: 'pessoa',
    header: 'Pessoa',
    sortable: true,
    accessor: ({ presenca }) => presenca.prestadorNome,
    cede: { peso: 1, minimoPx: 280 },
    // A row with a reason can't be ticked, even by someone who edits; it shows the same name and
    // supporting text without the box.
    render: linha =>
      marcar && !linha.motivo ? (
        <LinhaDeMarcar {...marcar(linha.id)} detalhe={apoioDaLinha(linha)} className="!py-0">
          {linha.presenca.prestadorNome}
        </LinhaDeMarcar>
      ) : (
        <ComApoio apoio={[apoioDaLinha(linha)]}>{linha.presenca.prestadorNome}</ComApoio>
      ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // Gives the label that is read on screen, not the internal code.
    accessor: linha => SITUACOES_DA_DIARIA[linha.situacao],
    // The row's reason appears under the seal for pending and refused diárias; in the other
    // situations it is left out. The reason the bank returned is passed on in any of them.
    render: linha => (
      <ComApoio
        apoio={[
          ['pendente', 'recusado'].includes(linha.situacao) && linha.motivo,
          linha.presenca.pagamentoRetornoMotivo,
        ]}
      >
        <Selo tom={TONS[linha.situacao]} quebra>
          {SITUACOES_DA_DIARIA[linha.situacao]}
        </Selo>
      </ComApoio>
    ),
  },
  {
    key: 'diaria',
    header: 'Diária',
    align: 'right',
    sortable: true,
    accessor: ({ valorCentavos }) => valorCentavos,
    // The deduction is mentioned just when there is one: 1_650 cents of INSS add a line under the
    // value, while zero or none adds nothing.
    render: ({ valorCentavos, inssCentavos }) => (
      <ComApoio apoio={[!!inssCentavos && `INSS −${formatarCentavosSemMoeda(inssCentavos)}`]}>
        {formatarCentavos(valorCentavos)}
      </ComApoio>
    ),
  },
  {
    key: 'acoes',
    header: '',
    align: 'right',
    // Paying outside is offered row by row to those that can't be ticked, provided
    // porqueNaoPorFora has no objection. The pencil follows its own rule, porqueNaoCorrige, and
    // the history is there for everyone.
    render: linha => (
      <span className="flex justify-end gap-2">
        {pagarPorFora && linha.motivo && !porqueNaoPorFora(linha.presenca) && (
          <Botao variante="escritorio" onClick={() => pagarPorFora(linha)}>
            Já paguei por fora
          </Botao>
        )}
        <Botao variante="escritorio" onClick={() => ver(linha)}>
          Histórico
        </Botao>
        {corrigir && !porqueNaoCorrige(linha.presenca) && (
          <BotaoIcone
            title={`Corrigir o valor desta diária (${primeiroNome(linha.presenca.prestadorNome)})`}
            onClick={() => corrigir(linha)}
          >
            <PencilLine aria-hidden size={16} />
          </BotaoIcone>
        )}
      </span>
    ),
  },
]
