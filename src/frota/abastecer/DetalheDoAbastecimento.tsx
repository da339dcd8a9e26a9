/*
 * Opens a drawer with the full data of one fuel record, its photos and the driver's signature. The
 * signature lives in a separate document under the same id and is read only when the record says
 * it was signed. Users with the Admin role also get a delete button in the footer, which asks for
 * confirmation, removes the record together with its signature and then closes the drawer.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { gravarEmLote } from '@/data/gravacao/lote'
import { useDoc } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { type LinhaDeValor, Valores } from '@/data/ui/pagina/Valores'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { fraseDaFalha } from '../falhas'
import { fotoEhDoAbastecimento } from '../fotos/caminhos'
import { comMilhares, numeroBr } from '../regras/valores'
import { type Abastecimento, COMBUSTIVEIS } from '../tipos'
import { textoDaPosicao } from '../usos/textos'
import { REEMBOLSO_JA_PEDIDO, reembolsoSegura } from './abastecimento'
import { SeloDoReembolso } from './SeloDoReembolso'

// Inteira: num cupom cortado, falta o valor.
const FOTO = 'min-h-24 w-full'

/**
 * Shared by the drawer and its delete button, so a finished delete closes the drawer through the
 * same aoFechar.
 */
interface Props {
  feito: Abastecimento
  aoFechar: () => void
}

function ApagarOAbastecimento({ feito, aoFechar }: Props) {
  const { id, placa, em, valorCentavos, assinado, pedidoDeReembolso } = feito
  const { gravar, gravando } = useGravacao({
    frase: fraseDaFalha('Não consegui apagar', 'só o Administrador apaga'),
  })
  // Once the reimbursement request holds the record, an explanation takes the place of the button.
  // This return must stay below useGravacao, because React needs the same hooks called on each
  // render.
  if (reembolsoSegura(pedidoDeReembolso?.situacao, !!pedidoDeReembolso?.reembolso?.cancelado))
    return <p className="text-sm text-slate-600">{REEMBOLSO_JA_PEDIDO}</p>

  async function apagar() {
    // The confirmation is asked inside the callback given to gravar, so the question and the write
    // are one operation for it.
    const apagou = await gravar(async () => {
      const confirmou = await pedirConfirmacao({
        titulo: 'Apagar este abastecimento?',
        mensagem: 'Sai dos custos e do consumo do carro, e não volta. Se estava errado, registre-o de novo.',
        detalhes: [
          { rotulo: 'Abastecimento', valor: `${placa} · ${dataHoraBr(em)}` },
          { rotulo: 'Valor', valor: valorCentavos === null ? 'não informado' : formatarCentavos(valorCentavos) },
        ],
        tom: 'perigo',
        confirmar: 'Apagar o abastecimento',
      })
      // Backing out returns null where success returns a sentence. The drawer closes only on a
      // truthy result, so the user stays on the record.
      if (!confirmou) return null
      const some = { id, data: {}, apagar: true }
      // Both deletions go in a single batch call, so the signature isn't left to a separate write
      // after its record is gone. The second entry is added only for signed records.
      await gravarEmLote([
        { name: 'abastecimentos', ...some },
        ...(assinado ? [{ name: 'frota_assinaturas', ...some, semLog: true }] : []),
      ])
      return 'Abastecimento apagado.'
    })
    if (apagou) aoFechar()
  }
  return (
    <Botao variante="perigo" disabled={gravando} onClick={apagar}>
      Apagar
    </Botao>
  )
}

export function DetalheDoAbastecimento({ feito, aoFechar }: Props) {
  const { ator } = useAuth()
  // A null id stands for "nothing to read"; the hook itself still has to run on each render.
  const { data: assinaturas } = useDoc('frota_assinaturas', feito.assinado ? feito.id : null)
  // A photo path is shown only if it fits this record's creator and id, so a path pointing
  // elsewhere is left out. The type guard also narrows null away for FotoGuardada.
  const ehDele = (foto: string | null): foto is string =>
    foto !== null && fotoEhDoAbastecimento(foto, feito.criadoPorUid, feito.id)
  // Null means not informed and is told apart from zero: 0 km goes through comMilhares, while null
  // reads "não informado".
  const linhas: LinhaDeValor[] = [
    ['Quando', dataHoraBr(feito.em)],
    ['Quem abasteceu', feito.motoristaNome],
    ['Quem lançou', feito.criadoPorNome],
    ['Km do painel', feito.km === null ? 'não informado' : comMilhares(feito.km)],
    [
      'Litros',
      feito.litros === null ? 'não informados' : `${numeroBr(feito.litros, 3)} de ${COMBUSTIVEIS[feito.combustivel]}`,
    ],
    ['Encheu o tanque', feito.tanqueCheio ? 'sim' : 'não'],
    ['Valor', feito.valorCentavos === null ? 'não informado' : formatarCentavos(feito.valorCentavos)],
    ['Posto', feito.fornecedor],
    ['Posição', textoDaPosicao(feito.geo)],
  ]
  return (
    <Gaveta
      aberto
      titulo={`Abastecimento ${feito.placa}`}
      subtitulo={dataHoraBr(feito.em)}
      aoFechar={aoFechar}
      rodape={ator && temPapel(ator, 'Admin') && <ApagarOAbastecimento feito={feito} aoFechar={aoFechar} />}
    >
      <div className="flex flex-col gap-4 text-sm">
        <SeloDoReembolso abastecimento={feito} />
        <Valores linhas={linhas} />
        {ehDele(feito.cupom) && <FotoGuardada caminho={feito.cupom} alt="Cupom" className={FOTO} />}
        {ehDele(feito.fotoPainel) && <FotoGuardada caminho={feito.fotoPainel} alt="Painel" className={FOTO} />}
        {assinaturas?.motorista && (
          <img
            src={assinaturas.motorista}
            alt={`Assinatura de ${feito.criadoPorNome}`}
            className="h-20 rounded-md border border-slate-200 object-contain"
          />
        )}
      </div>
    </Gaveta>
  )
}
