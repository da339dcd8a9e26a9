import { onde } from '@nuvem/cliente/banco'
import { useEffect, useMemo } from 'react'
import { oConferidoOuODeAgora } from '@/convencoes/contracheques/comACiencia'
import { modeloQueVale } from '@/convencoes/contracheques/configDeContracheques'
import { COLECAO_CONTRACHEQUES, type Contracheque, idDoContracheque } from '@/convencoes/contracheques/contracheque'
import { useConfigDeContracheques } from '@/convencoes/contracheques/useConfigDeContracheques'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { fechaAFolha } from '../../direitos'
import type { LinhaDaPrevia } from '../../previa/lista/linhasDaPrevia'
import type { Previa } from '../../previa/tipos'
import { contaDeQueDepende } from '../holeritesDaPrevia'
import { useContrachequesDaPrevia } from '../useContrachequesDaPrevia'
import { EscolhaDeModeloDeContracheque } from './EscolhaDeModeloDeContracheque'

interface Props {
  previa: Previa
  linhas: readonly LinhaDaPrevia[]
  aoFechar: () => void
}

/** A escolha do modelo, ligada aos padrões que cada empresa guardou. */
export function JanelaDosModelos({ previa, linhas, aoFechar }: Props) {
  const notify = useToast()
  const { ator } = useAuth()
  const { salvarPadrao, ...ajustes } = useConfigDeContracheques()
  const { contracheques, erro: dosDocumentos } = useContrachequesDaPrevia(previa)
  const erro = dosDocumentos ?? ajustes.erro
  const { competencia } = previa.contexto
  const soDela = linhas.length === 1 ? [onde('funcionarioId', '==', linhas[0]!.func.id)] : []
  const publicados = useColecaoConferida<Contracheque>(
    COLECAO_CONTRACHEQUES,
    ...soDela,
    onde('competencia', '==', competencia),
    onde('tipo', '==', 'mensal'),
  )
  const docs = useMemo(() => {
    if (!contracheques) return []
    const porId = mapaPorId(publicados.data)
    return linhas.map(linha => {
      const id = idDoContracheque(linha.empresaId, competencia, 'mensal', linha.func.id)
      return oConferidoOuODeAgora(contracheques.contrachequeDaPessoa(linha), porId.get(id))
    })
  }, [linhas, contracheques, publicados.data, competencia])
  const empresaIds = [...new Set(docs.map(({ empresa }) => empresa.id ?? ''))]

  useEffect(() => {
    if (!erro) return
    notify(mensagemDeErro(erro, 'montar os documentos'), 'error')
    aoFechar()
  }, [erro, notify, aoFechar])

  const usarComoPadrao = (ids: string[], modelo: string) =>
    salvarPadrao(ids, 'mensal', modelo).then(
      () => notify('Padrão gravado.'),
      falha => notify(mensagemDeErro(falha, 'gravar o padrão'), 'error'),
    )

  return (
    <EscolhaDeModeloDeContracheque
      aberto={!!contracheques && !publicados.carregando && !ajustes.carregando && !erro}
      aoFechar={aoFechar}
      docs={docs}
      leitura={contaDeQueDepende(
        previa,
        docs.every(({ origem }) => origem === 'congelado'),
      )}
      padroes={Object.fromEntries(empresaIds.map(id => [id, modeloQueVale(ajustes, id, 'mensal').id]))}
      daEmpresa={ajustes.cfg.modelos ?? []}
      aoUsarComoPadrao={usarComoPadrao}
      podeMudarPadrao={!!ator && fechaAFolha(ator)}
    />
  )
}
