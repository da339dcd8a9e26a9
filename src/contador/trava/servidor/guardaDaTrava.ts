/*
 * Refuses changes to protected fields in the mapped collections. It first works out which
 * protected paths differ, and only if there are some does it ask for the ambiente document to
 * learn whether the lock is on. One refused change throws, which ends the check of the remaining
 * ones.
 */
import { erroDoDocumento } from '@nuvem/comum/erros'
import { mudou } from '@nuvem/comum/mudanca'
import type { Guarda } from '@nuvem/servidor/armazem/guardas'
import type { Mudanca } from '@nuvem/servidor/armazem/porta'
import { consultaDoDocumento } from '@nuvem/servidor/banco'
import {
  ajustesDaCentral,
  alcanceDoRegistro,
  alcancesDaCentral,
  caminhosDosCampos,
  camposProtegidos,
  gerenciadoPelaCentral,
  rotularCampos,
} from '@/data/contador/mapeamentos'
import { lerMarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'

const SELOS = [gerenciadoPelaCentral, ajustesDaCentral]

const PROTEGIDOS = new Map(
  Object.entries(alcancesDaCentral).map(([nome, { colecao, doc }]) => [
    nome,
    [...new Set([...SELOS, ...caminhosDosCampos(camposProtegidos(colecao, doc))])],
  ]),
)

function protegidosQueMudam(mudanca: Mudanca): string[] {
  const { colecao, id, depois } = mudanca
  const alcance = alcanceDoRegistro(colecao, id)
  // Excluir um contrato não é mudar o que o contador disse dele; apagar a configuração inteira, sim.
  if (!alcance || (!depois && !alcancesDaCentral[alcance].doc)) return []
  return PROTEGIDOS.get(alcance)!.filter(campo => mudou(mudanca, campo))
}

/** Os selos são sempre da Central; os campos, enquanto a trava está ligada. */
export const guardaDaTrava: Guarda = {
  colecoes: new Set(Object.values(alcancesDaCentral).map(({ colecao }) => colecao)),
  *conferir({ ambiente, mudancas }) {
    let ligada: boolean | undefined
    for (const mudanca of mudancas) {
      const campos = protegidosQueMudam(mudanca)
      if (!campos.length) continue
      // The generator yields the query and gets the rows back. As ??= replaces only undefined, a
      // false answer is kept too, and the document is asked for at most once per call; no rows
      // means the lock is off.
      ligada ??= (yield consultaDoDocumento(`orgs/${ambiente}`)).some(
        ({ texto }) => lerMarcaDaCentral(JSON.parse(texto).centralContador).trava,
      )
      // With the lock off, a change is refused only if it touches a seal on a record that goes on
      // existing.
      if (!ligada && !(mudanca.depois && campos.some(campo => SELOS.includes(campo)))) continue
      throw erroDoDocumento(
        'permission-denied',
        `Só o contador muda isto, na ${NOME_DA_CENTRAL_CONTABIL}: ${rotularCampos(campos).join(', ')}.`,
        `orgs/${ambiente}/${mudanca.colecao}/${mudanca.id}`,
      )
    }
  },
}
