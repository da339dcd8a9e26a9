/*
 * Holds two batch actions over a list of people, each behind a confirmation window: one creates
 * S-2200 drafts for those who lack an admission, the other marks people as already admitted
 * through another system. Both hand their list to umaAUma, which keeps in shared state who is
 * still to be done. The list is built before the window opens and run from aoConfirmar, so
 * confirming again after a partial failure repeats only the people who failed.
 */
import { onde } from '@nuvem/cliente/banco'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import { nomeDoAmbiente } from '@/cadastro/esocial/ambiente'
import type { Funcionario } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { updateItem } from '@/data/gravacao/itens'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { pluralizar } from '@/data/texto/basico'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { ehDeContratoAnterior, matriculaNoEsocial } from '../../admissao/contrato'
import type { Central } from '../../central/useCentral'
import { fraseDasFalhas } from '../../confirmacao/pedidoDaAcao'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { type AoProgresso, executarPedidos } from '../../eventos/executarPedidos'
import type { EventoEsocial } from '../../tipos'
import { gerarDaPessoa } from '../gerarDaPessoa'

type Painel = Pick<Central, 'empresa' | 'empresas' | 'ambiente' | 'confirmar'> & { avisar: Notificar }

/**
 * Drafts and rejected events still count as an admission, so their owners stay out of the batch; a
 * cancelled or excluded one frees the person for a new S-2200.
 */
const contaComoAdmissao = ({ situacao }: Pick<EventoEsocial, 'situacao'>): boolean =>
  situacao !== 'cancelado' && situacao !== 'excluido'

/** Cada chamada só repete quem falhou na anterior, e devolve quantas pessoas fez. */
function umaAUma(pessoas: readonly Funcionario[], fazer: (ficha: Funcionario) => Promise<unknown>) {
  // An object rather than a plain variable, because the caller also reads `faltam` after a run and
  // must see the reassigned list.
  const estado = { faltam: pessoas }
  async function rodar(aoProgresso: AoProgresso): Promise<number> {
    // Taken before `faltam` shrinks. With 5 people of whom 2 fail, the error speaks of 5; the next
    // call starts with 2 and, if both pass, returns 2.
    const total = estado.faltam.length
    const { falhas, falharam } = await executarPedidos(estado.faltam, fazer, aoProgresso)
    // Must happen before the throw below, or a retry would repeat the people who already went
    // through.
    estado.faltam = falharam
    // `falhas` and `falharam` are paired by position: the message at index i belongs to the person
    // at index i.
    const comNome = falhas.map((falha, i) => `${falharam[i]?.nome || '—'}: ${falha}`)
    // One failure is enough to reject the whole run, so callers skip their success notice even
    // though the other people were done.
    if (comNome.length) throw new Error(fraseDasFalhas(comNome, total))
    return total
  }
  return { estado, rodar }
}

/**
 * Answers with a test to apply to each person. Events are read under all the ids idsDoEmpregador
 * returns, not just this company's, and in the current ambiente alone, so an admission in another
 * ambiente does not count.
 */
async function lerQuemJaTem({ empresa, empresas, ambiente }: Painel): Promise<(ficha: Funcionario) => boolean> {
  const eventos = await lerUmaVez<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('empresaId', 'in', idsDoEmpregador(empresas, empresa.id)),
    onde('codigo', '==', 'S-2200'),
    onde('ambiente', '==', ambiente),
  )
  const porPessoa = agruparPor(eventos.filter(contaComoAdmissao), ({ referencia }) => referencia?.funcionarioId)
  // An admission from an earlier contract is ignored, which lets a readmitted person receive a new
  // one. Someone with no events at all gives false.
  return ficha => !!porPessoa.get(ficha.id)?.some(um => !ehDeContratoAnterior(ficha, um.referencia?.matricula))
}

/**
 * Checks run from cheapest to dearest: ambiente off, then the read of existing admissions, then an
 * empty result. The window opens only when somebody is left to generate.
 */
export async function gerarAdmissoesEmLote(painel: Painel, prontos: readonly Funcionario[]): Promise<void> {
  const { empresa, ambiente, confirmar, avisar } = painel
  if (ambiente === 'desligado')
    return avisar('O eSocial desta empresa está desligado: ligue o ambiente na aba Ambiente e certificado.', 'error')
  const jaTem = await lerQuemJaTem(painel).catch((erro: Error) =>
    avisar(
      `Não consegui conferir quem já tem admissão no eSocial (${erro.message}). Nada foi gerado — tente de novo.`,
      'error',
    ),
  )
  // No test function means the read failed and the notice was already given. Going on without it
  // could create a second admission for someone who has one.
  if (!jaTem) return
  const candidatos = prontos.filter(ficha => !jaTem(ficha))
  const n = candidatos.length
  const deFora = prontos.length - candidatos.length
  const nome = nomeDoAmbiente(ambiente)
  if (!n)
    return avisar(
      `Todos os ${prontos.length} prontos já têm a admissão no eSocial (${nome}). Rejeitado se reenvia na aba Pede ação.`,
    )
  // Created outside aoConfirmar on purpose: inside it, each confirmation would start again from
  // the full list and repeat the drafts already made.
  const { rodar } = umaAUma(candidatos, ficha => gerarDaPessoa(ficha, 'S-2200'))
  confirmar({
    titulo: 'Gerar as admissões (S-2200)',
    rotuloDoBotao: `Gerar ${n}`,
    perigosa: ambiente === 'producao',
    texto: (
      <>
        <p>
          Nasce um rascunho de admissão para cada uma das {n} pessoas com o cadastro completo que ainda não têm admissão
          no eSocial{deFora > 0 && ` (${deFora} já têm e ficam de fora)`}. Nada vai ao governo sem aprovação na aba Pede
          ação.
        </p>
        <p className={ambiente === 'producao' ? 'font-semibold text-red-700' : undefined}>
          Empresa: {empresa.nome} · ambiente: {nome}.
        </p>
      </>
    ),
    aoConfirmar: async (_, aoProgresso) =>
      avisar(`${pluralizar(await rodar(aoProgresso), 'admissão gerada', 'admissões geradas')} como rascunho.`),
  })
}

/**
 * Limit of names spelled out in the warning: with 10 people lacking a matrícula, 8 names appear,
 * followed by an ellipsis.
 */
const NOMES_A_VISTA = 8

interface Marcacao extends Pick<Painel, 'confirmar' | 'avisar'> {
  informadoPor: string
  /**
   * Receives the ids still unmarked after a run; the list is empty when everyone was marked.
   */
  aoSobrar: (ids: string[]) => void
}

export function marcarAdmissaoNoGoverno(marcacao: Marcacao, pessoas: readonly Funcionario[]): void {
  const { confirmar, avisar, informadoPor, aoSobrar } = marcacao
  const n = pessoas.length
  if (!n) return
  const semMatricula = pessoas.filter(ficha => !matriculaNoEsocial(ficha)).map(({ nome }) => nome)
  // Filled in only at confirmation. The callback below reads the variable when it runs, so the
  // record carries the moment of confirming, not of opening the window, and everyone in one run
  // gets the same time.
  let informadoEm = ''
  // The whole admissaoNoGoverno entry is rewritten, so a recibo already on the record is carried
  // over by hand, with null when there is none.
  const { estado, rodar } = umaAUma(pessoas, ({ id, esocial }) =>
    updateItem('funcionarios', id, {
      'esocial.admissaoNoGoverno': { recibo: esocial?.admissaoNoGoverno?.recibo ?? null, informadoEm, informadoPor },
    }),
  )
  confirmar({
    titulo: `Marcar ${n} como "admissão já no governo"`,
    rotuloDoBotao: `Marcar ${n}`,
    perigosa: true,
    pedeDigitar: { rotulo: `Digite ${n} (quantas pessoas) para confirmar`, esperado: String(n) },
    texto: (
      <>
        <p>
          Para estas {n} pessoas o sistema NÃO vai mandar a admissão (S-2200): ele passa a supor que o outro sistema já
          mandou. Se alguma delas NÃO estiver no eSocial, a remuneração dela (S-1200) é recusada pelo governo — e a
          admissão terá de ser feita à parte.
        </p>
        <p>
          A remuneração vai com a <b>matrícula do eSocial</b> da ficha (ou, sem ela, a matrícula do sistema). Matrícula
          diferente da que o outro sistema usou também é recusada: confira na ficha de quem migrou com outra matrícula.
        </p>
        {semMatricula.length > 0 && (
          <p className="text-amber-800">
            {semMatricula.length} sem matrícula nenhuma na ficha: {semMatricula.slice(0, NOMES_A_VISTA).join(', ')}
            {semMatricula.length > NOMES_A_VISTA && '…'}.
          </p>
        )}
      </>
    ),
    async aoConfirmar(_, aoProgresso) {
      informadoEm = agoraEmISO()
      // `finally` reports the leftovers on success and on failure alike. By then rodar has updated
      // `faltam`, so after a partial failure the caller gets just the people who failed, and the
      // error still goes on to the window.
      const marcadas = await rodar(aoProgresso).finally(() => aoSobrar(estado.faltam.map(({ id }) => id)))
      avisar(`${pluralizar(marcadas, 'pessoa marcada', 'pessoas marcadas')} como "admissão já no governo".`)
    },
  })
}
